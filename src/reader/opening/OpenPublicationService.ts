import type { Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { navigateToReader, type ReaderRequest } from '@/reader/opening/readerNavigation'

const logger = getLogger('OpenPublicationService')

let appRouter: Router | undefined

/** Returns the application's router. Callers that can run before `init` pass their own. */
function getRouter(ownRouter?: Router): Router {
  const router = appRouter ?? ownRouter
  if (!router) throw new Error('OpenPublicationService.init has not been called')
  return router
}

async function openLibrarySetById(setId: string, router?: Router): Promise<void> {
  await getRouter(router).push({ name: RouteNames.DEVELOP_LIBRARY_SET, params: { setId } })
}

/** Opens publications, collections and lists from outside the reader. */
export const OpenPublicationService = {
  async init(_context: Context, router: Router): Promise<void> {
    appRouter = router
  },
  openPublication: (request: ReaderRequest, router?: Router): Promise<void> =>
    navigateToReader(getRouter(router), request),
  async openCollection({ collectionId }: { collectionId: string }, router?: Router): Promise<void> {
    await getRouter(router).push({ name: RouteNames.COLLECTION, params: { id: collectionId } })
  },
  /** Opens the publication that the user has read last. */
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

  /** Opens a library set for editing. A published set is not changed: the user edits a copy of it. */
  async openEditLibrarySetById(setId: string, store: AppStore): Promise<void> {
    const findSet = store.getters['LibraryStore/getPublicationById']
    const requestedSet = findSet(setId)
    const existingCopy = requestedSet?.copyId && findSet(requestedSet.copyId)
    const set = existingCopy || requestedSet
    const { publicationStatus: status, isOriginal, copyId } = set ?? {}
    const isDraftOrCopy = status === PublicationStatuses.DRAFT || isOriginal === false
    if (set && isDraftOrCopy) {
      await openLibrarySetById(set.id)
    } else if (set && isOriginal && !copyId) {
      const newCopyId = await store.dispatch('LibraryStore/createCopy', { originalSetId: set.id })
      if (newCopyId) await openLibrarySetById(newCopyId)
    } else {
      // For example, the set or its copy is missing in the catalogue.
      logger.error(
        `Get unsupported case for open library set setId: ${setId} status: ${status}, isOriginal: ${isOriginal} copyId: ${copyId}`,
      )
    }
  },
}
