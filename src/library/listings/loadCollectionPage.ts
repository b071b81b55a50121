import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { PageDataLoader } from '@/core/PageDataLoader'
import type { ReadStore } from '@/core/store'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { searcherToBuilder } from '@/library/catalogue/LibrarySearcherBuilder'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export interface CollectionPageData {
  collection: PublicationRecord | null
  searcher: LibrarySearcher
  sortStrategy: string
}

/** In the log, this page is called "_id". */
const logger = getLogger('_id')

/** Returns the searcher of the previous page, so that its filters also apply to the collection. */
function getPreviousSearcher({ getters }: ReadStore): LibrarySearcher | null {
  switch (getters['ContextStore/getPreviousRoute']?.name) {
    case RouteNames.CATEGORY:
      return getters['LibraryStore/getCategorySearcher']
    case RouteNames.MANAGE_PUBLICATION:
    case RouteNames.MANAGE_PUBLICATION_LANGUAGE:
      return getters['LibraryStore/getLibrarySearcher']
    // For example, the user returns from a book of the collection.
    default:
      return getters['LibraryStore/getCollectionSearcher']
  }
}

export async function loadCollectionPage(
  store: Parameters<PageDataLoader>[0],
  { params }: Parameters<PageDataLoader>[1],
): Promise<CollectionPageData> {
  const { getters } = store
  logger.info('Start load open params for collection')
  const managePublicationsState = ManagePublicationsStates.LIBRARY
  await store.dispatch('LibraryStore/initState', { managePublicationsState })
  const slugOrId = String(params.id ?? '')
  const collectionId = getters['LibraryStore/getPublicationIdBySlug'](slugOrId) ?? slugOrId
  logger.info(`Get collectionId: ${collectionId}`)
  const collection = getters['LibraryStore/getPublicationById'](collectionId)
  if (collection?.language) store.commit('ContextStore/setCurrentLanguage', collection.language)
  const searcher = searcherToBuilder(getPreviousSearcher(store))
    .setState(ManagePublicationsStates.COLLECTION)
    // The category of the previous page must not hide books of the collection.
    .setCategories([])
    .setCollectionId(collectionId)
    .setLanguage(getters['ContextStore/currentLanguageGetter'])
    .build()
  store.commit('LibraryStore/setCollectionSearcher', searcher)
  return { collection, searcher, sortStrategy: getters['ContextStore/librarySortStrategy'] }
}
