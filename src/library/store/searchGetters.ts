import { uniq } from 'es-toolkit'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { VisibilityStatuses } from '@/core/constants/publications/VisibilityStatuses'
import type { ReadStore } from '@/core/store'
import {
  countBooksPerChoice,
  type LibraryFilterCounts,
} from '@/library/catalogue/searching/countBooksPerChoice'
import { createAuthorList, type AuthorListEntry } from '@/library/catalogue/createAuthorList'
import { createPropertiesFilter } from '@/library/catalogue/searching/recordFilters'
import { getTypesForViewMode } from '@/library/catalogue/getTypesForViewMode'
import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { PublicationTableNames } from '@/library/records/PublicationTableNames'
import type { LibraryState } from '@/library/store/LibraryState'
import { recentBookCache } from '@/library/store/recentBookCache'

const { LIBRARY, NEW_BOOKS, RECENT_BOOKS } = ManagePublicationsStates

type Search = (searcher: LibrarySearcher) => PublicationRecord[]
/** Accepts the searcher of a page, which is null before the first search. */
type PageSearch = (searcher?: LibrarySearcher | null) => PublicationRecord[]

const copySearcher = (searcher: LibrarySearcher, changes: SearcherValues): LibrarySearcher =>
  new LibrarySearcher({ ...searcher, ...changes })

/**
 * Returns the recent books that match, and saves them on the device. If there are none, a search of the English library
 * without term and categories returns those of the last session, because the current list may not have been loaded yet.
 */
function findAndSaveRecentBooks(store: ReadStore, searcher: LibrarySearcher): PublicationRecord[] {
  const allowBookList = store.getters['RecentBookStore/getRecentBookIds']
  const found = store.getters['LibraryStore/searchPublications'](
    copySearcher(searcher, { state: RECENT_BOOKS, allowBookList }),
  )
  recentBookCache.saveBooks(found, searcher)
  // `categories` is null until the user has changed a filter. The saved books are only used after that.
  const { categories, term, lang } = searcher
  const shouldUseCache = !found.length && categories?.length === 0 && !term && lang === 'en'
  return shouldUseCache ? recentBookCache.loadBooks().filter(createPropertiesFilter(searcher)) : found
}

/**
 * Creates a getter that searches the library, including the books in collections, with these changes to the searcher.
 */
const createSearchGetter =
  (changes: SearcherValues) =>
  (_state: LibraryState, store: ReadStore): PageSearch =>
  (searcher) =>
    searcher
      ? store.getters['LibraryStore/searchLibraryBooks'](
          copySearcher(searcher, { isCollectionIncluded: true, ...changes }),
        )
      : []

/**
 * The getters that search the catalogue. `searchPublications` finds publications of any type. `searchLibraryBooks`
 * finds the books for the library page, and adds the copies for its categories of recent and new books. Most other
 * getters use these two.
 */
export const searchGetters = {
  searchPublications:
    ({ library }: LibraryState, store: ReadStore): Search =>
    (searcher) => {
      const user = store.getters['UserStore/getUser']
      const areLibrarySetsHidden = store.getters['ContextStore/isReaderApp'] || !user.adminRole
      const types = getTypesForViewMode(searcher.state).filter(
        (type) => !areLibrarySetsHidden || type !== 'LibrarySet',
      )
      return uniq(types.map((type) => PublicationTableNames[type])).flatMap((name) =>
        library[name].search(searcher, user),
      )
    },

  getCategories:
    ({ library }: LibraryState) =>
    (searcher: LibrarySearcher): string[] => {
      const names = uniq(getTypesForViewMode(searcher.state).map((type) => PublicationTableNames[type]))
      return uniq(
        names.flatMap((name) => library[name].search(searcher)).map(({ category = '' }) => category),
      )
    },

  /** Returns the books with the visibility status "Default", whose text is downloaded automatically. */
  getDefaultPublicationsByLanguage:
    (_state: LibraryState, store: ReadStore) =>
    (lang: string): PublicationRecord[] =>
      store.getters['LibraryStore/searchPublications'](
        new LibrarySearcher({ state: LIBRARY, lang, stateFilter: VisibilityStatuses.DEFAULT }),
      ),

  getCategoryAuthors:
    ({ library, newBookIds }: LibraryState) =>
    ({ category, lang }: { category: string; lang: string }): AuthorListEntry[] => {
      const isNew = category === LibraryCategoryKeys.NEW
      const newBooks = { state: NEW_BOOKS, allowBookList: newBookIds, isCollectionIncluded: true }
      const searcher = new LibrarySearcher({ lang, ...(isNew ? newBooks : { state: LIBRARY, category }) })
      const isSuggested = category === LibraryCategoryKeys.SUGGESTED_BOOK
      return createAuthorList((isSuggested ? library.suggestedBooks : library.books).search(searcher))
    },

  /** Returns the matching books, followed by copies of the recent and new books among them. */
  searchLibraryBooks:
    (state: LibraryState, store: ReadStore) =>
    (requestedSearcher: LibrarySearcher, areItemsOfNewCollectionsIncluded = true): PublicationRecord[] => {
      const search = store.getters['LibraryStore/searchPublications']
      const excludedCategories = [LibraryCategoryKeys.SUGGESTED_BOOK]
      const searcher = store.getters['LibraryStore/isSuggestedBlockVisible']
        ? requestedSearcher
        : copySearcher(requestedSearcher, { excludedCategories })
      const recentBooks = findAndSaveRecentBooks(store, searcher)
      const newBooks = copySearcher(searcher, {
        state: NEW_BOOKS,
        allowBookList: state.newBookIds,
        isCollectionIncluded: areItemsOfNewCollectionsIncluded,
      })
      return [...search(searcher), ...recentBooks, ...search(newBooks)]
    },

  /** Returns all books for the library page. New collections are included, but not the books in them. */
  getLibrary: (_state: LibraryState, store: ReadStore): PublicationRecord[] =>
    store.getters['LibraryStore/searchLibraryBooks'](
      new LibrarySearcher({ state: LIBRARY, lang: store.getters['ContextStore/currentLanguageGetter'] }),
      false,
    ),
  /** Like `getLibrary`, but returns only the books that match the search and the filters of the library page. */
  getFilteredLibrary: ({ librarySearcher }: LibraryState, store: ReadStore): PublicationRecord[] =>
    librarySearcher ? store.getters['LibraryStore/searchLibraryBooks'](librarySearcher, false) : [],
  // The next getters also return the books in collections. Each of the last four ignores one filter. They are not used,
  // because `getFilterProps` needs only one search to count the books without each filter.
  getFilteredLibraryWithCollection: createSearchGetter({}),
  getFilteredLibraryWithoutDifficulty: createSearchGetter({ difficultyRange: null }),
  getFilteredLibraryWithoutCategories: createSearchGetter({ categories: null }),
  getFilteredLibraryWithoutDurations: createSearchGetter({ durations: null }),
  getFilteredLibraryWithoutGenres: createSearchGetter({ genres: null }),

  /** Counts the books for each choice in the library filter. Without a searcher, all numbers are 0. */
  getFilterProps:
    (_state: LibraryState, store: ReadStore) =>
    (searcher?: LibrarySearcher | null, categoryRouteName = ''): LibraryFilterCounts => {
      const filter = searcher ?? new LibrarySearcher()
      const withoutFilters = {
        isCollectionIncluded: true,
        difficultyRange: null,
        durations: null,
        genres: null,
        // An empty list does not filter either, but must not become null: only with an empty list does
        // `findAndSaveRecentBooks` return the books of the last session.
        categories: filter.categories?.length ? null : filter.categories,
      }
      const candidates = searcher
        ? store.getters['LibraryStore/searchLibraryBooks'](copySearcher(searcher, withoutFilters))
        : []
      return countBooksPerChoice(
        store.getters['LibraryStore/getLibrary'],
        candidates,
        filter,
        categoryRouteName,
      )
    },
}
