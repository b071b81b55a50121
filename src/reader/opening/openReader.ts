import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { AppStore } from '@/core/readerStore'
import { runStoreHooks } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ensureFilesPrefetched } from '@/reader/opening/prefetchPublication'
import type { OpenError } from '@/reader/opening/OpenError'
import type { RawOpenParameters } from '@/reader/opening/OpenParameterStore'
import type { PublicationOpenParameters } from '@/reader/opening/PublicationOpenParameters'

/** In ms. A page with its text is built once and takes the place of the one before; who waits longer sees it earlier. */
export const MAX_TEXT_WAIT_MS = 100

const loadCatalogue = (store: AppStore, forceRemote = false): Promise<null | undefined> =>
  store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: [PublicationTypes.BOOK, PublicationTypes.COMPILATION],
    forceRemote,
  })

/** Once the text stands: with what is suggested at its end, for which nobody should wait. */
export const loadFullCatalogue = (store: AppStore): Promise<null | undefined> =>
  store.dispatch('LibraryStore/initStateByPublicationTypes', {
    publicationsTypes: [PublicationTypes.BOOK, PublicationTypes.COMPILATION, PublicationTypes.SUGGESTED_BOOK],
  })

/** From an empty reader to open parameters, or to the error that keeps it empty. */
export async function prepareReaderOpen(
  store: AppStore,
  request: RawOpenParameters,
): Promise<{ parameters?: PublicationOpenParameters; collectionId?: string; errors: OpenError[] }> {
  await runStoreHooks(store, 'onReaderReset')
  void store.dispatch('PublicationStore/setPublicationScrollStategy')
  const find = () =>
    store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](
      request.slug || request.publicationId || '',
    )
  // Who comes from the library waits for no list.
  if (!find()) await loadCatalogue(store)
  // A link may lead to a book that is newer than the catalogue on the device.
  if (!find() && store.getters['ContextStore/isOnline']) await loadCatalogue(store, true)
  const publication = find()
  // It is no text, but a list of them with a page of its own.
  if (publication?.type === PublicationTypes.COLLECTION) {
    return { collectionId: publication.slug || publication.id, errors: [] }
  }
  if (publication) ensureFilesPrefetched(store, publication)
  // The popup that follows says what is missing.
  const parameters = publication && (await store.dispatch('OpenParameterStore/buildOpenParameters', request))
  if (parameters) {
    const { publicationId } = parameters
    const reading = store.dispatch('PublicationStore/beginReading', publicationId)
    // Its texts stand above the first paragraph, which they would push down later.
    void store.dispatch('PublicationStore/fetchBookSeo', publicationId)
    void store.dispatch('ReadingSettingsStore/initDefaultPublicationSettings', { publicationId })
    await Promise.race([reading, PromiseUtils.wait(MAX_TEXT_WAIT_MS)])
  }
  if (!store.getters['OpenParameterStore/hasSearchNavigation']) {
    await store.dispatch('BookStore/resetSearchNavigation')
  }
  if (parameters) return { parameters, errors: [] }
  const error = Object.assign(new Error('Open paramters empty'), { type: ErrorTypes.EMPTY_DATA })
  return { errors: [error] }
}
