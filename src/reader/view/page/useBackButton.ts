import { onScopeDispose } from 'vue'
import { onBeforeRouteLeave, onBeforeRouteUpdate, useRouter } from 'vue-router'
import { hasUnsavedText } from '@/controls/popups/unsavedText'
import { useAppStore } from '@/core/readerStore'

/**
 * In a phone's browser Back takes away what lies over the text before it leaves the book, as the phone's own
 * button does in the application. A note that is being written stays on every device.
 */
export function useBackButton(): void {
  const { getters, dispatch } = useAppStore()
  const router = useRouter()
  let isGoingBack = false

  onScopeDispose(
    router.options.history.listen((_to, _from, { delta }) => {
      isGoingBack = delta < 0
    }),
  )
  onScopeDispose(
    router.afterEach(() => {
      isGoingBack = false
    }),
  )

  function stay(): false | undefined {
    if (!isGoingBack) return undefined
    if (hasUnsavedText()) return false
    const isTextCovered =
      getters['ContextStore/isDeviceBrowser'] &&
      getters['ContextStore/getIsPresentPublicationMounted'] &&
      getters['ManagePopupStore/isPopupOpened']()
    if (!isTextCovered) return undefined
    void dispatch('ManagePopupStore/closeLastPopup')
    return false
  }
  onBeforeRouteLeave(stay)
  onBeforeRouteUpdate(stay)
}
