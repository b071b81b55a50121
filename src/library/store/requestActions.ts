import { isEqual } from 'es-toolkit'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import { LibraryStoreService, type BookSearchResult } from '@/library/loading/LibraryStoreService'
import type { AuthorProfile } from '@/library/profiles/AuthorsService'
import { createProfileImageUrl } from '@/library/profiles/createProfileImageUrl'
import type { Profile } from '@/library/profiles/createProfileRequests'
import { getCompilationCoversList } from '@/library/records/getCompilationCoversList'
import type { LibraryState } from '@/library/store/LibraryState'

type Store = ActionStore<LibraryState>

interface SearchCounts {
  /** The numbers of all books, audio books and text books that the server has found. */
  booksCount: BookSearchResult['booksCount'] | undefined
  /** The number of books among them that are in the language of the filter. */
  booksLength: number
}

const logger = getLogger('LibraryStore')

/** Returns the response, or undefined if the request fails. */
async function requestOrUndefined<Data>(request: () => Promise<Data>): Promise<Data | undefined> {
  try {
    return await request()
  } catch (error) {
    logger.error(error)
    return undefined
  }
}

/**
 * The actions for single requests to the server, such as profiles and covers. `loadActions` loads the catalogue.
 *
 * If a request fails, `getRemoteBookInfo` and `getPublicationByIdFromSource` reject. The other actions log the failure,
 * and return undefined if they return data.
 */
export const requestActions = {
  /** Updates the list of new books. If the request fails, the current list stays. */
  async getNewBookIds(store: Store): Promise<void> {
    const ids = await LibraryStoreService.getNewBookIds()
    if (ids && !isEqual(ids, store.state.newBookIds)) store.commit('LibraryStore/setNewBookIds', ids)
  },

  async loadPublicationCategoryInfo(store: Store): Promise<void> {
    try {
      const categoryInfo = await LibraryStoreService.loadPublicationCategoryInfo()
      if (isEqual(categoryInfo, store.state.categoryInfo)) return
      store.commit('LibraryStore/setCategoryInfo', { categoryInfo })
    } catch (error) {
      logger.error(`loadPublicationCategoryInfo failed with ${error}`)
    }
  },

  async initCompilationCoversList(store: Store): Promise<void> {
    const covers = await getCompilationCoversList(store.getters['ContextStore/getServerUrl'])
    store.commit('LibraryStore/setCompilationCoversList', covers)
  },

  /** Loads the details of a book for its editor, and updates the book in the catalogue. */
  async getRemoteBookInfo(store: Store, publicationId: string): Promise<void> {
    const publicationInfo = await LibraryStoreService.getRemoteBookInfo(publicationId)
    const { book, defaultStudyGuideId = '', currentStudyGuideId } = publicationInfo
    store.commit('LibraryStore/setPublicationInfo', { publicationId, publicationInfo })
    store.commit('LibraryStore/updatePublication', {
      pubId: publicationId,
      attrs: { yrnId: book.yrnId, publish: book.publish, defaultStudyGuideId, currentStudyGuideId },
    })
  },

  /** Loads the same details, but does not change the catalogue. The only supported `source` is the server. */
  async getPublicationByIdFromSource(
    store: Store,
    { publicationId, source }: { publicationId: string; source: AssetSource },
  ): Promise<void> {
    if (source !== AssetSources.REMOTE) {
      logger.error('Unsuported source for get publication by id')
      return
    }
    const publicationInfo = await LibraryStoreService.getRemoteBookInfo(publicationId)
    store.commit('LibraryStore/setPublicationInfo', { publicationId, publicationInfo })
  },

  /** Searches for books on the server, and adds the results to the catalogue. */
  async searchBooks(
    store: Store,
    { filters, isFiltered }: { filters: { filterLanguage?: string }; isFiltered?: boolean },
  ): Promise<SearchCounts | undefined> {
    try {
      const { libraryData = {}, booksCount, categories = [] } = await LibraryStoreService.searchBooks(filters)
      store.commit('LibraryStore/setFilteredCategories', { categories })
      store.commit('LibraryStore/setFilteredBooks', { libraryData, isFiltered })
      return { booksCount, booksLength: libraryData[filters.filterLanguage ?? '']?.length ?? 0 }
    } catch (error) {
      logger.error(`Search books failed with ${error}`)
      return undefined
    }
  },

  async getAuthorBySlug(
    _store: Store,
    { slug }: { slug: string },
  ): Promise<Partial<AuthorProfile> | undefined> {
    return requestOrUndefined(async () => {
      const { AuthorsService } = await import('@/library/profiles/AuthorsService')
      return AuthorsService.getAuthorProfileBySlug(slug)
    })
  },
  async getGenreBySlug(_store: Store, { slug }: { slug: string }): Promise<Partial<Profile> | undefined> {
    return requestOrUndefined(async () => {
      const { GenresService } = await import('@/library/profiles/GenresService')
      return GenresService.getGenreProfileBySlug(slug)
    })
  },

  // The next two actions return false if the author or genre has no image.
  getAuthorImageUrl: async (store: Store, name?: string): Promise<string | false> =>
    createProfileImageUrl(store.getters['ContextStore/getServerUrl'], 'author-images', name) || false,
  getGenreImageUrl: async (store: Store, name?: string): Promise<string | false> =>
    createProfileImageUrl(store.getters['ContextStore/getServerUrl'], 'genre-images', name) || false,
}
