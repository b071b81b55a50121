import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import { hasStoreModule, type AppStore } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import { agentService } from '@/data/agent/agentService'
import type {
  FavouritePublicationsDocument,
  LibraryProgressDocument,
  RecentBookDocument,
  UserActivityDocument,
  UserSettingsDocument,
} from '@/data/documents/UserDocuments'
import { whenReaderStoresLoaded } from '@/start/loadReaderStores'

type UserDocument =
  | FavouritePublicationsDocument
  | LibraryProgressDocument
  | RecentBookDocument
  | UserActivityDocument
  | UserSettingsDocument

const MATERIALS: unknown[] = ['usernotes', 'tags', 'bookmarks', 'notehashtags']

const logger = getLogger('AppService')

/** The documents come from outside of the types, each with its own name of its form. */
const findDocument = <Type extends UserDocument['type']>(
  documents: StoredDocument[],
  type: Type,
): Extract<UserDocument, { type: Type }> | undefined =>
  documents.find(
    (document): document is Extract<UserDocument, { type: Type }> =>
      document.type === type && !document._deleted,
  )

const isReading = (store: AppStore): boolean =>
  store.getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION

/** Without a document the store reads the recent items itself. */
export async function fillRecentItems(store: AppStore, recentBooks?: RecentBookDocument): Promise<void> {
  const appMode = store.getters['ContextStore/appModeGetter']
  await store.dispatch('RecentBookStore/fillRecentItemStore', { appMode, recentBooks })
}

/** What was opened before the user's other devices were heard of is the newest all the same. */
async function addOpenBook(store: AppStore): Promise<void> {
  if (!hasStoreModule(store, 'OpenParameterStore')) return
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const isBook = store.getters['OpenParameterStore/getPublicationType'] === PublicationTypes.BOOK
  if (!isReading(store) || !publicationId || !isBook) return
  const appMode = store.getters['ContextStore/appModeGetter']
  await store.dispatch('RecentBookStore/addRecentItem', { publicationId, appMode })
}

/** What only the reader shows is not worth fetching its code for. */
async function fillReader(documents: StoredDocument[]): Promise<void> {
  const store = await whenReaderStoresLoaded()
  if (isReading(store) && documents.some(({ type }) => MATERIALS.includes(type))) {
    const { PublicationLogicService } = await import('@/reader/view/following/PublicationLogicService')
    await PublicationLogicService.loadUserMaterials(store)
  }
  const settings = findDocument(documents, 'userSettings')
  if (settings) await store.dispatch('ReadingSettingsStore/updateUserSettingsStorage', settings)
  await store.dispatch('CompilationsStore/initCompilations')
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const type = store.getters['OpenParameterStore/getPublicationType']
  if (isReading(store) && publicationId && type) {
    await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId, type })
  }
  await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
}

async function fillLibrary(
  store: AppStore,
  documents: StoredDocument[],
  areRecentItemsDue: boolean,
): Promise<void> {
  const { dispatch } = store
  const favourites = findDocument(documents, 'FavouritePublications')
  await dispatch('FavouritePublicationsStore/initFavouritePublications', favourites)
  await dispatch('ActivityStore/fillUserActivity', findDocument(documents, 'userActivity'))
  const recentBooks = findDocument(documents, 'RecentBook')
  if (recentBooks || areRecentItemsDue) await fillRecentItems(store, recentBooks)
  await dispatch('ProgressStore/fillLibraryProgress', findDocument(documents, 'libraryProgress'))
}

/** Whoever is given no document reads the data itself. */
async function refill(store: AppStore, documents: StoredDocument[] = [], isFirst = false): Promise<void> {
  try {
    await Promise.all([fillLibrary(store, documents, isFirst), fillReader(documents)])
  } catch (error) {
    logger.error('Unable to bring the documents of the user into the stores:', error)
  }
}

async function followFirstSync(store: AppStore): Promise<void> {
  await refill(store, [], true)
  await addOpenBook(store)
}

/** Before the first credentials, which bring the user's documents from the server. */
export function followFirstDocuments(store: AppStore): void {
  agentService.on('init_data_filled', (documents) => {
    if (documents.length) void refill(store, documents, true)
  })
}

/** Brings what the user did on other devices into the stores. */
export function followUserDocuments(store: AppStore): void {
  agentService.on('on_complete_data', () => void refill(store))
  agentService.on('update_received', ({ docs }) => void refill(store, docs))
  agentService.on('start_sync_finished', () => void followFirstSync(store))
}
