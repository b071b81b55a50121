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

const isAllowed = (store: AppStore): boolean =>
  store.getters['ContextStore/appModeGetter'] === AppModes.READER && store.getters['ContextStore/isOnline']

const getOpenId = (store: AppStore): string => store.getters['OpenParameterStore/getPublicationId']

async function updateBook(store: AppStore, router: Router, publicationId: string): Promise<void> {
  const result = await store.dispatch('PublicationStore/autoUpdateBook', publicationId)
  if (!result.isUpdated() || getOpenId(store) !== publicationId) return
  await store.dispatch('PublicationStore/initPublicationContent', { publicationId })
  // The marks go by the old numbers of the paragraphs.
  await loadUserMaterials(store)
  await PublicationNavigateLogicService.openPublication(store, router, {
    openSamePara: true,
    paragraphId: store.getters['OpenParameterStore/getParaId'],
    openOffset: 0,
  })
}

export const PublicationDownloadLogicService = {
  /** The text on the screen was read by the old version, whose places are no longer true. */
  async reopenAfterUpdate(store: AppStore, router: Router, publicationId: string): Promise<void> {
    if (getOpenId(store) !== publicationId) return
    await store.dispatch('PublicationStore/updatePublicationRelatedStores', publicationId)
    // Meanwhile one has read on from where the book was opened, or gone back to its cover.
    const start = store.getters['ProgressStore/getReadingArea']?.startLocator
    if (store.getters['ContextStore/getIsMetaBlockInViewport']) {
      store.commit('OpenParameterStore/changeParaId', '')
    } else if (start instanceof ParagraphLocator) {
      store.commit('OpenParameterStore/changeParaId', start.prefixedParagraphId)
    }
    await PublicationNavigateLogicService.openPublication(store, router, { reopen: true })
  },

  /** Brings the files of the open publication up to date; a failure leaves it as it is shown. */
  async downloadAutoupdate(store: AppStore, router: Router): Promise<void> {
    const publicationId = getOpenId(store)
    const type = store.getters['OpenParameterStore/getPublicationType']
    if (!isAllowed(store) || !publicationId || !type) return
    try {
      await store.dispatch('PublicationStore/initBookAssets', { bookId: publicationId, forced: true })
      const isStillOpen = isAllowed(store) && getOpenId(store) === publicationId
      if (type === PublicationTypes.COMPILATION || !isStillOpen) return
      await updateBook(store, router, publicationId)
      await BookDownload.autoDownloadBook(publicationId, store)
    } catch (error) {
      logger.error(`Get error on downloadBookById on present publication mounted error:${error}`)
    }
  },
}
