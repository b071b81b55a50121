import { AssetsManager } from '@/assets/AssetsManager'
import type { Brand } from '@/core/constants/application/Brands'
import type { CoverSize } from '@/core/constants/files/CoverSizes'
import type { ReadStore } from '@/core/readerStore'
import { sortPublication } from '@/library/catalogue/sortPublication'
import type { BookSeo } from '@/library/records/BookSeo'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { type BookItemPosition, createBookItemPosition } from '@/library/records/createBookItemPosition'
import { createBookMetaView } from '@/library/records/createBookMetaView'
import type { BookMeta } from '@/library/records/PublicationMeta'
import type { BookMetaView } from '@/library/records/PublicationMetaView'
import { type BookInfoView, createBookInfoView } from '@/reader/publication/book/BookInfoView'
import { BookDataStates, type BookState } from '@/reader/publication/book/BookState'
import type { SearchNavigationState } from '@/reader/publication/SearchNavigationState'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { RangeLocator } from '@/reader/text/LocatorModel'

/**
 * Getters of `BookStore` for the metadata of the book, and for the search result at which it was opened. Many return a
 * function or have unused parameters, because they must have the same types as those of `CompilationsStore`: see
 * `TypeStoreGetters`.
 */
export const metaGetters = {
  getMeta: (state: BookState) => (): BookMeta | null => state.meta,
  getMetaView: (state: BookState) => (): BookMetaView | null => state.meta && createBookMetaView(state.meta),
  getBookInfoView: (state: BookState) => (): BookInfoView | null =>
    state.meta && createBookInfoView(state.meta),
  getBookSeo: (state: BookState): BookSeo | null => state.bookSeo,
  getBookVersion: (state: BookState): string => state.meta?.version ?? '',
  getBookLanguage: (state: BookState): string | undefined => state.meta?.language,
  getBookCategory: (state: BookState): string | undefined => state.meta?.category,
  isCollectionOpen: (state: BookState): boolean => Boolean(state.meta?.collection),
  /** Returns whether the book comes from YRN, the book markup system. */
  isYrn: (state: BookState) => (): boolean => Boolean(state.meta?.yrnId),

  /** Returns the URL of the book in YRN, if possible at the selected paragraph. */
  getFullYrnUrl:
    (_state: BookState, store: ReadStore) =>
    (yrnId: string | undefined, range: RangeLocator | null): string => {
      if (!yrnId) return ''
      const blockId = ContentDomUtils.getBlockIdFromPara(ContentDomUtils.getParaByRangeLocator(range))
      return `${store.getters['ContextStore/getYrnUrl']}/books/${yrnId}/${blockId ? `display/${blockId}` : 'edit'}`
    },

  getPublicationStyleClassName:
    (state: BookState) =>
    (_publicationId: string, brand: Brand | ''): string[] =>
      state.meta?.yrnId ? [`global-${brand}`, 'yrn-book-styles'] : [`${brand}-book-styles`],

  /** Returns the previous and the next book of the collection to which the open book belongs. */
  getBookItemPosition:
    (state: BookState, store: ReadStore) =>
    (publicationId: string): BookItemPosition => {
      const collection = store.getters['LibraryStore/getPublicationById'](state.meta?.collection ?? '')
      const items = collection instanceof CollectionRecord ? [...collection.items] : []
      const strategy = store.getters['ContextStore/librarySortStrategy']
      return createBookItemPosition(sortPublication(items, strategy), publicationId)
    },

  /** All paragraphs belong to the open book. In a compilation, they can come from several books. */
  getBookIdByParaId:
    (_state: BookState, store: ReadStore) =>
    (_paraId: string): string =>
      store.getters['OpenParameterStore/getPublicationId'],

  createCoverPath:
    (_state: BookState) =>
    (publicationId: string, size: CoverSize): Promise<string> =>
      AssetsManager.getCoverPath(publicationId, size),

  getSearchNavigation: (state: BookState) => (): SearchNavigationState => state.searchNavigation,
  getNavigationIndex: (state: BookState): number => state.searchNavigation.navigateIndex,
  isCompactData: (state: BookState): boolean => state.dataState === BookDataStates.COMPACT,
  /**
   * `prepareReaderOpen` resets `searchNavigation` itself, unless the user opens a search result. `dataState` is set
   * when the next list of paragraphs is loaded.
   */
  getExcludeInitProps: (_state: BookState): string[] => ['searchNavigation', 'dataState'],
}
