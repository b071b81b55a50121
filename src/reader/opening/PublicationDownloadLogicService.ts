import type { Router } from 'vue-router'
import { BookDownload } from '@/assets/BookDownload'
import { AppModes } from '@/core/constants/application/AppModes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { loadUserMaterials } from '@/reader/opening/loadUserMaterials'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { ParagraphLocator } from '@/reader/text/LocatorModel'

const logger = getLogger('PublicationDownloadLogicService')

const canUpdateBooks = (store: AppStore): boolean =>
  store.getters['ContextStore/appModeGetter'] === AppModes.READER && store.getters['ContextStore/isOnline']

const getOpenPublicationId = (store: AppStore): string => store.getters['OpenParameterStore/getPublicationId']

/**
 * Returns the paragraph that was opened or, if the user has scrolled away from it, the first visible one. While the
 * book header is visible, returns the paragraph that is being narrated, or an empty string.
 */
function getCurrentParaId({ getters }: AppStore): string {
  if (getters['ContextStore/getIsMetaBlockInViewport']) {
    // The reading area can be outdated here. With an empty string, the book is opened again, which stops the narration.
    return (getters['PlaybackStore/isAudioPlaying'] && getters['PlaybackStore/getCurrentParaId']) || ''
  }
  const openedParaId = getters['OpenParameterStore/getParaId']
  const start = getters['ProgressStore/getReadingArea']?.startLocator
  const isOpenedParaVisible = getters['ProgressStore/isParaInReadingArea'](openedParaId)
  return start instanceof ParagraphLocator && !isOpenedParaVisible ? start.prefixedParagraphId : openedParaId
}

/** Updates the downloaded text of a book if it is outdated. Then shows the new text at the user's position. */
async function updateBook(store: AppStore, router: Router, publicationId: string): Promise<void> {
  const result = await store.dispatch('PublicationStore/autoUpdateBook', publicationId)
  if (!result.isUpdated() || getOpenPublicationId(store) !== publicationId) return
  // Must be called before the text is replaced, because the reading area changes then.
  const paragraphId = getCurrentParaId(store)
  await store.dispatch('PublicationStore/initPublicationContent', { publicationId })
  // After the update, notes and bookmarks can belong to paragraphs with other ids.
  await loadUserMaterials(store)
  // The user has opened another publication in the meantime. It must stay at its position.
  if (getOpenPublicationId(store) !== publicationId) return
  const openParams = store.getters['OpenParameterStore/getPublicationOpenParameters']
  if (paragraphId !== openParams.paraId) {
    // The offset and the required word belong to the position that the user has left.
    const position = { paraId: paragraphId, openOffset: 0, requiredLocator: '' }
    store.commit('OpenParameterStore/setOpenParameters', { ...openParams, ...position })
  }
  // Moving to a paragraph also loads its text. At the book header, this would scroll the header away, so the book is
  // opened again instead.
  const request = paragraphId ? { openSamePara: true, paragraphId } : { reopen: true }
  await PublicationNavigateLogicService.openPublication(store, router, request)
}

/** Keeps the open publication up to date when its files change. */
export const PublicationDownloadLogicService = {
  /** Opens a publication again when its files have been updated, because the page still shows the old text. */
  async reopenAfterUpdate(store: AppStore, router: Router, publicationId: string): Promise<void> {
    if (getOpenPublicationId(store) !== publicationId) return
    await store.dispatch('PublicationStore/updatePublicationRelatedStores', publicationId)
    // Opens the current position, not the one at which the user has opened the publication.
    const start = store.getters['ProgressStore/getReadingArea']?.startLocator
    if (store.getters['ContextStore/getIsMetaBlockInViewport']) {
      store.commit('OpenParameterStore/changeParaId', '')
    } else if (start instanceof ParagraphLocator) {
      store.commit('OpenParameterStore/changeParaId', start.prefixedParagraphId)
    }
    await PublicationNavigateLogicService.openPublication(store, router, { reopen: true })
  },

  /**
   * Looks for a newer version of the open publication, which the download button can then offer. The text of a book is
   * also updated or downloaded automatically, that of a compilation is not. Errors are only logged.
   */
  async downloadAutoupdate(store: AppStore, router: Router): Promise<void> {
    const publicationId = getOpenPublicationId(store)
    const type = store.getters['OpenParameterStore/getPublicationType']
    if (!canUpdateBooks(store) || !publicationId || !type) return
    try {
      // With `forced`, this asks the server for a newer version. The download button then updates what it offers.
      await store.dispatch('PublicationStore/initBookAssets', { bookId: publicationId, forced: true })
      const isStillOpen = canUpdateBooks(store) && getOpenPublicationId(store) === publicationId
      if (type === PublicationTypes.COMPILATION || !isStillOpen) return
      // The first call updates text that is on the device already. The second one downloads the text if it is not.
      await updateBook(store, router, publicationId)
      await BookDownload.autoDownloadBook(publicationId, store)
    } catch (error) {
      logger.error(`Get error on downloadBookById on present publication mounted error:${error}`)
    }
  },
}
