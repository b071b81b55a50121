import type { Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { navigateToReader, type ReaderRequest } from '@/reader/opening/readerNavigation'

const logger = getLogger('OpenPublicationService')

let startRouter: Router | undefined

function getRouter(given?: Router): Router {
  const router = startRouter ?? given
  if (!router) throw new Error('Nothing can be opened before the start')
  return router
}

async function openLibrarySetById(setId: string, router?: Router): Promise<void> {
  await getRouter(router).push({ name: RouteNames.DEVELOP_LIBRARY_SET, params: { setId } })
}

/** Leads to publications from outside the reader. */
export const OpenPublicationService = {
  async init(_context: Context, router: Router): Promise<void> {
    startRouter = router
  },
  openPublication: (request: ReaderRequest, router?: Router): Promise<void> =>
    navigateToReader(getRouter(router), request),
  async openCollection({ collectionId }: { collectionId: string }, router?: Router): Promise<void> {
    await getRouter(router).push({ name: RouteNames.COLLECTION, params: { id: collectionId } })
  },
  async resumeReading(store: AppStore): Promise<void> {
    const item = store.getters['RecentBookStore/getLastRecentBookItem']
    if (!item) return
    const slug = store.getters['LibraryStore/getPublicationSlugById'](item.id)
    await navigateToReader(getRouter(), { publicationId: item.id, slug })
  },
  async openSyllabus(syllabusId: string, router?: Router): Promise<void> {
    await getRouter(router).push({ name: RouteNames.DEVELOP_STUDYCOURSE, params: { syllabusId } })
  },
  openLibrarySetById,

  /** A published original is edited in a copy of the user's own. */
  async openEditLibrarySetById(setId: string, store: AppStore): Promise<void> {
    const get = store.getters['LibraryStore/getPublicationById']
    const original = get(setId)
    const set = (original?.copyId && get(original.copyId)) || original
    const { publicationStatus: status, isOriginal, copyId } = set ?? {}
    if (set && (status === PublicationStatuses.DRAFT || isOriginal === false)) {
      await openLibrarySetById(set.id)
    } else if (set && isOriginal && !copyId) {
      const newCopyId = await store.dispatch('LibraryStore/createCopy', { originalSetId: set.id })
      if (newCopyId) await openLibrarySetById(newCopyId)
    } else {
      logger.error(
        `Get unsupported case for open library set setId: ${setId} status: ${status}, isOriginal: ${isOriginal} copyId: ${copyId}`,
      )
    }
  },
}
