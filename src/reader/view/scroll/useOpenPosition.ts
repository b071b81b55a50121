import { watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import { PublicationErrorHandlingLogicService } from '@/reader/opening/PublicationErrorHandlingLogicService'
import type { TextWindow } from '@/reader/view/scroll/useTextWindow'

const logger = getLogger('BookScroll')

/**
 * Loads the text at the position of the open parameters, and moves the text when another position is opened. Calls
 * `onLoaded` each time the publication was loaded. `whenLoaded` waits for the current attempt to load it.
 */
export function useOpenPosition(
  publicationId: string,
  textWindow: TextWindow,
  onLoaded: () => void,
): { whenLoaded: () => Promise<void> } {
  const store = useAppStore()
  const { getters } = store
  const { isPublicationOpen } = textWindow

  const getOpenPosition = (): string =>
    getters['OpenParameterStore/getParaId'] ||
    getters['PublicationStore/getFirstContentParagraph'](publicationId)

  async function loadContentIndex(): Promise<void> {
    try {
      // Despite its name, this action loads the list of paragraphs, or waits until `beginReading` has loaded it.
      await store.dispatch('PublicationStore/finishReading', { publicationId })
    } catch (error) {
      logger.fatal(`get error on load content assets error: ${(error as Error).stack}`)
      // The page around a preview is useful without it, so the user sees no error message.
      if (getters['OpenParameterStore/isPreviewMode']) return
      await PublicationErrorHandlingLogicService.openBookErrorHandling(store, localize, error)
    }
  }

  async function loadPublication(): Promise<void> {
    if (!publicationId) return
    logger.info(`fetch data for book scroll paraId: ${getOpenPosition()} publicationId: ${publicationId}`)
    await textWindow.loadPublication(loadContentIndex, getOpenPosition)
    onLoaded()
  }

  let publicationLoading = loadPublication()
  watch([isPublicationOpen, () => getters['OpenParameterStore/getReloadRequest']], () => {
    if (isPublicationOpen.value) publicationLoading = loadPublication()
  })

  watch(
    () => ({
      paraId: getters['OpenParameterStore/getParaId'],
      openOffset: getters['OpenParameterStore/getOpenOffset'],
      isFromLink: getters['OpenParameterStore/isOpenFromLink'],
      request: getters['OpenParameterStore/getPlaceRequest'],
    }),
    (next, previous) => {
      const hasMoved = next.paraId !== previous.paraId || next.openOffset !== previous.openOffset
      // A link may lead to the position that was opened last. The text must return there if the user has scrolled away.
      const isNewLink = next.isFromLink && !previous.isFromLink
      const isRequested = next.request !== previous.request
      if (isPublicationOpen.value && next.paraId && (hasMoved || isNewLink || isRequested)) {
        void textWindow.openPosition(next.paraId)
      }
    },
  )

  return { whenLoaded: () => publicationLoading }
}
