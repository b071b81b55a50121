import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { AppStore } from '@/core/readerStore'
import { runStoreHooks } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ensureFilesPrefetched } from '@/reader/opening/prefetchPublication'
import type { OpenError } from '@/reader/opening/OpenError'
import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'
import type { PublicationOpenParameters } from '@/reader/opening/PublicationOpenParameters'

/**
 * How long the reader's page waits for its text, because rendering both together is faster. After this time, the page
 * appears without the text.
 */
export const MAX_TEXT_WAIT_MS = 100

const loadCatalogue = (store: AppStore, forceRemote = false): Promise<null | undefined> =>
  store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: [PublicationTypes.BOOK, PublicationTypes.COMPILATION],
    forceRemote,
  })

/** Loads the catalogue, including the books suggested at the end of the text. Call this when the text is visible. */
export const loadFullCatalogue = (store: AppStore): Promise<null | undefined> =>
  store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: [PublicationTypes.BOOK, PublicationTypes.COMPILATION, PublicationTypes.SUGGESTED_BOOK],
  })

/**
 * Starts to load the text. The promise resolves when the text has loaded, or at the latest after `MAX_TEXT_WAIT_MS`.
 */
function waitForFirstText(store: AppStore, publicationId: string): Promise<unknown> {
  const firstText = store.dispatch('PublicationStore/beginReading', publicationId)
  // The texts about the book are above the first paragraph. If they arrived late, they would push it down.
  void store.dispatch('PublicationStore/fetchBookSeo', publicationId)
  void store.dispatch('ReadingSettingsStore/initDefaultPublicationSettings', { publicationId })
  return Promise.race([firstText, PromiseUtils.wait(MAX_TEXT_WAIT_MS)])
}

/**
 * Clears the reader and starts to open a publication. If it is a collection, returns only its slug or id. There is an
 * error if the publication is not found.
 */
export async function prepareReaderOpen(
  store: AppStore,
  request: RawOpenParameters,
): Promise<{ parameters?: PublicationOpenParameters; collectionId?: string; errors: OpenError[] }> {
  await runStoreHooks(store, 'onReaderReset')
  void store.dispatch('PublicationStore/setPublicationScrollStategy')
  const findPublication = () =>
    store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](
      request.slug || request.publicationId || '',
    )
  // If the user comes from the library page, the catalogue has already been loaded.
  if (!findPublication()) await loadCatalogue(store)
  // A link can lead to a book that is newer than the catalogue on the device.
  if (!findPublication() && store.getters['ContextStore/isOnline']) await loadCatalogue(store, true)
  const publication = findPublication()
  // The reader does not show collections.
  if (publication?.type === PublicationTypes.COLLECTION) {
    return { collectionId: publication.slug || publication.id, errors: [] }
  }
  if (publication) ensureFilesPrefetched(store, publication)
  // If the publication is missing, the caller shows a popup. `buildOpenParameters` would show a second message.
  const parameters = publication && (await store.dispatch('OpenParameterStore/buildOpenParameters', request))
  if (parameters) await waitForFirstText(store, parameters.publicationId)
  // The search bar stays open only if the user has opened a search result.
  if (!store.getters['OpenParameterStore/hasSearchNavigation']) {
    await store.dispatch('BookStore/resetSearchNavigation')
  }
  if (parameters) return { parameters, errors: [] }
  const error = Object.assign(new Error('Open paramters empty'), { type: ErrorTypes.EMPTY_DATA })
  return { errors: [error] }
}
