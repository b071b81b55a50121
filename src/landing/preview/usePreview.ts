import { type Component, nextTick, onBeforeUnmount, onMounted, ref, shallowRef, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { pauseNarration } from '@/core/pauseNarration'
import { useAppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import {
  cancelPreviewOpening,
  isPreviewOpen,
  type LoadReaderStores,
  openPreview,
} from '@/landing/preview/openPreview'

/** Opens the preview of a book when the page is idle, and closes it when the user leaves the page. */
export function usePreview(loadReaderStores: LoadReaderStores) {
  const store = useAppStore()
  const { getters } = store
  const { enabled, slug } = getters['ContextStore/getPreviewConfig']
  /**
   * False if no preview is configured or its book does not exist. Otherwise, the page reserves space for the preview.
   */
  const isPreviewPossible = ref(Boolean(enabled && slug))
  const previewComponent = shallowRef<Component>()
  let isPageLeft = false

  async function showPreview(): Promise<void> {
    if (!isPreviewPossible.value || isPageLeft) return
    if (!isPreviewOpen(store)) {
      const result = await openPreview(store, loadReaderStores)
      if (result === 'unknownBook') isPreviewPossible.value = false
      // Other failures can be temporary. The watcher below tries again.
      if (result !== 'open') return
    }
    const { default: BookPreview } = await import('@/landing/preview/BookPreview.vue')
    if (!isPageLeft) previewComponent.value = BookPreview
  }

  // Tries again after a sign-in, which can load another catalogue, and when requests can be repeated.
  watch([() => getters['UserStore/isAuthenticated'], () => getters['ContextStore/getRetryRound']], () =>
    showPreview().catch(() => undefined),
  )
  onMounted(async () => {
    // When the user comes from another page, `loadAboutPage` has often opened the preview already. It can be shown
    // immediately.
    if (!isPreviewOpen(store)) await whenPageIdle()
    await showPreview().catch(() => undefined)
  })

  onBeforeRouteLeave(async ({ name }) => {
    isPageLeft = true
    cancelPreviewOpening()
    await pauseNarration(store)
    if (name !== RouteNames.PRESENT_PUBLICATION) return
    // The reader uses the same store modules. The preview is removed first, because it resets them when it is
    // unmounted.
    previewComponent.value = undefined
    await nextTick()
  })
  onBeforeUnmount(cancelPreviewOpening)

  return { isPreviewPossible, previewComponent }
}
