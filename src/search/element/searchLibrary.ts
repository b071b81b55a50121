import { watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import type { LibrarySearchResult, PassageWithText } from '@/search/element/FoundBook'
import { isLongEnoughToSearch } from '@/search/element/isLongEnoughToSearch'
import { fetchSearchResults } from '@/search/element/fetchSearchResults'

interface LibraryRequest {
  language: string
  /** Empty if the text is too short. Then only the categories of the language are needed. */
  text: string
  categories: { name: string; genres: string[] }[]
}

type SearchStore = AppStore<'SwResultsStore'>

/** The size of the server's pages. */
const BOOKS_PER_PAGE = 10

const logger = getLogger('SearchElement')
/** Shared by `searchLibrary` and `loadMoreBooks`: after a new search, more books of the last one are not added. */
const beginRequest = createRequestTracker()

/** Creates the request for the current language, search text and filter. */
function createLibraryRequest({ getters }: ReadStore): LibraryRequest {
  const language = getters['SwContextStore/getLang']
  const text = getters['SwSearchStore/getSearchText']
  const { categories = [], categoriesWithoutBooks = [] } =
    getters['SwFilterStore/filterByLang'][language] ?? {}
  const selectedCategories = categories
    .filter(({ checked, hasChecked }) => checked || hasChecked)
    .map(({ name, genres }) => ({
      name,
      genres: genres.filter(({ checked }) => checked).map((genre) => genre.name),
    }))
  return {
    language,
    text: isLongEnoughToSearch(text) ? text : '',
    categories: [...selectedCategories, ...categoriesWithoutBooks.map((name) => ({ name, genres: [] }))],
  }
}

/**
 * Updates the results for the current text and filter, unless they are already loaded. Without a text, clears the
 * results and only loads the categories for the filter. If several requests run at the same time, only the newest one
 * counts.
 */
export async function searchLibrary(store: SearchStore): Promise<void> {
  const { getters, commit } = store
  const isNewest = beginRequest()
  const request = createLibraryRequest(store)
  const { language, text } = request
  const requestJson = JSON.stringify(request)
  const isLoaded = text
    ? requestJson === getters['SwResultsStore/results'].request
    : getters['SwFilterStore/getFilterReady'](language)
  commit('SwResultsStore/set', { isSearching: !isLoaded, hasFailed: false })
  if (!text) {
    commit('SwResultsStore/show', { request: '', text, found: { totalResults: 0, books: 0, results: [] } })
  }
  if (isLoaded || !language) return
  try {
    const { categories, ...found } = await fetchSearchResults<LibrarySearchResult>(
      { ...request, page: 0 },
      text ? 'results' : 'categories',
    )
    if (!isNewest()) return
    if (text) commit('SwResultsStore/show', { request: requestJson, text, found })
    if (categories) commit('SwFilterStore/setCategories', { lang: language, categories })
    commit('SwResultsStore/set', { isSearching: false })
  } catch (error) {
    logger.warn(`The search in the library has failed: ${error}`)
    if (isNewest()) commit('SwResultsStore/set', { isSearching: false, hasFailed: true })
  }
}

/** While the search page is open, searches whenever the request changes or the device is online again. */
export function searchLibraryOnChange(store: SearchStore): void {
  const { getters } = store
  watch(
    () => {
      const canSearch = getters['SwResultsStore/results'].isShown && getters['ContextStore/isOnline']
      return canSearch ? JSON.stringify(createLibraryRequest(store)) : ''
    },
    (request) => {
      if (request) void searchLibrary(store)
    },
    { immediate: true },
  )
}

/** Loads the next page of books, if there is one. */
export async function loadMoreBooks(store: SearchStore): Promise<void> {
  const { request, books, bookCount, isSearching } = store.getters['SwResultsStore/results']
  if (isSearching || books.length >= bookCount) return
  const isNewest = beginRequest()
  store.commit('SwResultsStore/set', { isSearching: true })
  try {
    const page = Math.floor(books.length / BOOKS_PER_PAGE)
    const { results } = await fetchSearchResults<LibrarySearchResult>(
      { ...(JSON.parse(request) as LibraryRequest), page },
      'results',
    )
    if (isNewest()) store.commit('SwResultsStore/addBooks', results)
  } catch (error) {
    // The next scroll event tries again.
    logger.warn(`Loading more books has failed: ${error}`)
  }
  if (isNewest()) store.commit('SwResultsStore/set', { isSearching: false })
}

/** Loads more passages of a book that was found. Rejects if the request fails. */
export async function loadMorePassages(store: SearchStore, publicationId: string): Promise<void> {
  const { request, text, books } = store.getters['SwResultsStore/results']
  const from = books.find((book) => book.publicationId === publicationId)?.passages.length ?? 0
  const { language } = JSON.parse(request) as LibraryRequest
  const { passages } = await fetchSearchResults<{ passages: PassageWithText[] }>(
    { publicationId, language, text, from },
    'passages',
  )
  const isStillShown = store.getters['SwResultsStore/results'].request === request
  if (isStillShown) store.commit('SwResultsStore/addPassages', { publicationId, passages })
}
