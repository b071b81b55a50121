import { onBeforeUnmount, watch } from 'vue'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/readerStore'

/** When the search bar closes, shows a toaster with which the user can return to their last reading position. */
export function useReturnToReadingToaster(getPublicationId: () => string): void {
  const store = useAppStore()
  const { getters } = store
  /** False if another book was opened while the search bar was open. */
  let isSameBook = true

  watch(getPublicationId, () => (isSameBook = false))

  onBeforeUnmount(() => {
    const publicationId = getPublicationId()
    const type = getters['OpenParameterStore/getPublicationType']
    const shouldShowToaster =
      isSameBook &&
      getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION &&
      !getters['PublicationStore/isCompilationOpen'] &&
      !getters['PlaybackStore/isAudioPlaying'] &&
      !getters['ProgressStore/isLastReadingPositionInsideReadingArea'](publicationId, type)
    if (!shouldShowToaster) return
    void store.dispatch('ManagePopupStore/openToaster', {
      returnToReadingPosition: true,
      toasterIcon: 'ico-book-new',
      persistent: true,
      publicationId,
      // This event reports the end of a scroll, after which the reading area is updated.
      onCloseHandler: () => store.commit('PublicationStore/setBookScrollEvent', { type: 'stop', data: {} }),
    })
  })
}
