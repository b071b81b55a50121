import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import type {
  FavouritePublicationsDocument,
  RecentBookDocument,
  StoredDocument,
} from '@/data/documents/UserDocuments'

type UserDocument = RecentBookDocument | FavouritePublicationsDocument

const logger = getLogger('AppService')

/** The documents come from outside of the types, each with its own name of its form. */
const findDocument = <Type extends UserDocument['type']>(
  documents: StoredDocument[],
  type: Type,
): Extract<UserDocument, { type: Type }> | undefined =>
  documents.find((document): document is Extract<UserDocument, { type: Type }> => document.type === type)

/** Without a document the store reads the recent items itself. */
export async function fillRecentItems(store: AppStore, recentBooks?: RecentBookDocument): Promise<void> {
  const appMode = store.getters['ContextStore/appModeGetter']
  await store.dispatch('RecentBookStore/fillRecentItemStore', { appMode, recentBooks })
}

/** What was opened before the user's other devices were heard of is the newest all the same. */
async function addOpenBook({ getters, dispatch }: AppStore): Promise<void> {
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const isBook = getters['OpenParameterStore/getPublicationType'] === PublicationTypes.BOOK
  if (getters['ContextStore/appState'] !== RouteNames.PRESENT_PUBLICATION || !publicationId || !isBook) return
  const appMode = getters['ContextStore/appModeGetter']
  await dispatch('RecentBookStore/addRecentItem', { publicationId, appMode })
}

async function refill(store: AppStore, documents: StoredDocument[], isAfterFirstSync = false): Promise<void> {
  try {
    const favourites = findDocument(documents, 'FavouritePublications')
    await store.dispatch('FavouritePublicationsStore/initFavouritePublications', favourites)
    const recentBooks = findDocument(documents, 'RecentBook')
    if (recentBooks || isAfterFirstSync) await fillRecentItems(store, recentBooks)
    if (isAfterFirstSync) await addOpenBook(store)
  } catch (error) {
    logger.error('Unable to reinit compilations after reinit state:', error)
  }
}

async function fillFirst(store: AppStore, documents: StoredDocument[]): Promise<void> {
  if (!documents.length) return
  try {
    const favourites = findDocument(documents, 'FavouritePublications')
    await Promise.all([
      store.dispatch('FavouritePublicationsStore/initFavouritePublications', favourites),
      fillRecentItems(store, findDocument(documents, 'RecentBook')),
    ])
  } catch (error) {
    logger.error('Unable to fill user data from Couch:', error)
  }
}

/** Before the first credentials, which bring the user's documents from the server. */
export function followFirstDocuments(store: AppStore): void {
  agentService.on('init_data_filled', (documents) => void fillFirst(store, documents))
}

/** Brings what the user did on other devices into the stores. */
export function followUserDocuments(store: AppStore): void {
  agentService.on('on_complete_data', () => void refill(store, []))
  agentService.on('update_received', ({ docs }) => void refill(store, docs ?? []))
  agentService.on('start_sync_finished', () => void refill(store, [], true))
}
