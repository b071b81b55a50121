import { type Component, nextTick, onBeforeUnmount, onMounted, ref, shallowRef, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { pauseNarration } from '@/core/pauseNarration'
import { useAppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import {
  cancelPreview,
  isPreviewOpen,
  type LoadReaderStores,
  openPreview,
} from '@/landing/preview/openPreview'

/** The excerpt's life on the page: it comes behind the first screen, and goes before a book opens. */
export function usePreview(loadReader: LoadReaderStores) {
  const store = useAppStore()
  const { getters } = store
  const { enabled, slug } = getters['ContextStore/getPreviewConfig']
  /** Its room is kept for as long as it may still come. */
  const isExpected = ref(Boolean(enabled && slug))
  const preview = shallowRef<Component>()
  let isLeft = false

  async function open(): Promise<void> {
    if (!isExpected.value || isLeft) return
    if (!isPreviewOpen(store)) {
      const outcome = await openPreview(store, loadReader)
      if (outcome === 'absent') isExpected.value = false
      if (outcome !== 'open') return
    }
    const { default: BookPreview } = await import('@/landing/preview/BookPreview.vue')
    if (!isLeft) preview.value = BookPreview
  }

  // A session may bring another catalogue, and the network what was missed without it.
  watch([() => getters['UserStore/isAuthenticated'], () => getters['ContextStore/isOnline']], () =>
    open().catch(() => undefined),
  )
  onMounted(async () => {
    if (!isPreviewOpen(store)) await whenPageIdle()
    await open().catch(() => undefined)
  })

  onBeforeRouteLeave(async ({ name }) => {
    isLeft = true
    cancelPreview()
    await pauseNarration(store)
    if (name !== RouteNames.PRESENT_PUBLICATION) return
    // Book and excerpt fill the same stores, and its view cleans up what is still its own.
    preview.value = undefined
    await nextTick()
  })
  onBeforeUnmount(cancelPreview)

  return { isExpected, preview }
}
