import { type Ref, watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { onRetryRound } from '@/core/onRetryRound'
import { useAppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { hasLoadedText } from '@/reader/publication/hasLoadedText'
import { replacePlaceholderImages } from '@/reader/view/scroll/paragraph/replacePlaceholderImages'

/**
 * In ms. When the device is online again, missing text is requested again after this time at the latest, because
 * earlier requests may never get a response.
 */
const MAX_TEXT_DELAY = 3000

interface OpenPublication {
  publicationId: string
  wrapper: Readonly<Ref<HTMLElement | null>>
  isPublicationOpen: Readonly<Ref<boolean>>
  /** Returns a promise that resolves when the current attempt to load the publication has ended. */
  whenLoaded: () => Promise<void>
}

/** When the device is online again, loads images that are missing, and the text if none of it could be loaded. */
export function useReloadWhenOnline(publication: OpenPublication): void {
  const { publicationId, wrapper, isPublicationOpen, whenLoaded } = publication
  const store = useAppStore()
  const { getters } = store

  /**
   * Whether the text must be requested again here. `BookNotDownloadedPopup` does that itself while it is open, but it
   * cannot open if its code could not be loaded either.
   */
  const shouldReloadText = (): boolean =>
    isPublicationOpen.value &&
    !hasLoadedText(store) &&
    !getters['OpenParameterStore/isPreviewMode'] &&
    !getters['CompilationsStore/getIsEditMode'] &&
    !getters['ManagePopupStore/isPopupOpened'](PopupNames.BOOK_NOT_DOWNLOADED_POPUP)

  onRetryRound(() => {
    if (wrapper.value) void replacePlaceholderImages(wrapper.value, store, publicationId)
  })
  watch(
    () => getters['ContextStore/getRetryRound'],
    async (round, previousRound, onCleanup) => {
      /** False if the device is offline, or goes offline again during the wait. */
      let isStillWanted = round > 0
      onCleanup(() => (isStillWanted = false))
      // If the connection was only lost for a moment, or not at all, the text may still arrive.
      const wasOnline = previousRound > 0
      await (wasOnline ? whenLoaded() : Promise.race([whenLoaded(), PromiseUtils.wait(MAX_TEXT_DELAY)]))
      if (isStillWanted && shouldReloadText()) store.commit('OpenParameterStore/requestReload')
    },
  )
}
