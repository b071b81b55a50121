import { onBeforeUnmount, watch } from 'vue'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/readerStore'

/** When the search is over, offers the way back to where was read before it. */
export function useReturnToReadingToaster(getPublicationId: () => string): void {
  const store = useAppStore()
  const { getters } = store
  let isSameBook = true

  watch(getPublicationId, () => (isSameBook = false))

  onBeforeUnmount(() => {
    const publicationId = getPublicationId()
    const type = getters['OpenParameterStore/getPublicationType']
    const isOffered =
      isSameBook &&
      getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION &&
      !getters['PublicationStore/isCompilationOpen'] &&
      !getters['PlaybackStore/isAudioPlaying'] &&
      !getters['ProgressStore/isLastReadingPositionInsideReadingArea'](publicationId, type)
    if (!isOffered) return
    void store.dispatch('ManagePopupStore/openToaster', {
      returnToReadingPosition: true,
      toasterIcon: 'ico-book-new',
      persistent: true,
      publicationId,
      onCloseHandler: () => store.commit('PublicationStore/setBookScrollEvent', { type: 'stop', data: {} }),
    })
  })
}
