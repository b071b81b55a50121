import { watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import type { LibrarySearchResult, PassageWithText } from '@/search/element/FoundBook'
import { isLongEnoughToSearch } from '@/search/element/isLongEnoughToSearch'
import { fetchSearchResults } from '@/search/element/fetchSearchResults'

interface LibraryRequest {
  language: string
  text: string
  categories: { name: string; genres: string[] }[]
  [other: string]: unknown
}

type SearchStore = AppStore<'SwResultsStore'>

const BOOKS_OF_PAGE = 10

const logger = getLogger('SearchElement')
const beginRequest = createRequestTracker()

function describeRequest({ getters }: ReadStore): LibraryRequest {
  const language = getters['SwContextStore/getLang']
  const text = getters['SwSearchStore/getSearchText']
  const { categories = [], withoutBooks = [] } = getters['SwFilterStore/filterByLang'][language] ?? {}
  const chosen = categories
    .filter(({ checked, hasChecked }) => checked || hasChecked)
    .map(({ name, genres }) => ({
      name,
      genres: genres.filter(({ checked }) => checked).map((genre) => genre.name),
    }))
  return {
    language,
    text: isLongEnoughToSearch(text) ? text : '',
    categories: [...chosen, ...withoutBooks.map((name) => ({ name, genres: [] }))],
  }
}

/** Asks for what the page shows, if that is not there already. The answer to an older question is dropped. */
export async function searchLibrary(store: SearchStore): Promise<void> {
  const { getters, commit } = store
  const isNewest = beginRequest()
  const request = describeRequest(store)
  const { language, text } = request
  const key = JSON.stringify(request)
  const isKnown = text
    ? key === getters['SwResultsStore/results'].request
    : getters['SwFilterStore/getFilterReady'](language)
  commit('SwResultsStore/set', { isSearching: !isKnown, hasFailed: false })
  if (!text)
    commit('SwResultsStore/show', { request: '', text, found: { totalResults: 0, books: 0, results: [] } })
  if (isKnown || !language) return
  try {
    const { categories, ...found } = await fetchSearchResults<LibrarySearchResult>({ ...request, page: 0 })
    if (!isNewest()) return
    if (text) commit('SwResultsStore/show', { request: key, text, found })
    commit('SwFilterStore/setCategories', { lang: language, categories })
    commit('SwResultsStore/set', { isSearching: false })
  } catch (error) {
    logger.warn(`The library was not searched: ${error}`)
    if (isNewest()) commit('SwResultsStore/set', { isSearching: false, hasFailed: true })
  }
}

/** Searches as long as somebody looks at the results, and once more when the network is back. */
export function watchLibrarySearch(store: SearchStore): void {
  const { getters } = store
  watch(
    () =>
      getters['SwResultsStore/results'].isShown &&
      getters['ContextStore/isOnline'] &&
      JSON.stringify(describeRequest(store)),
    (isAsked) => {
      if (isAsked) void searchLibrary(store)
    },
    { immediate: true },
  )
}

export async function loadMoreBooks(store: SearchStore): Promise<void> {
  const { request, books, bookCount, isSearching } = store.getters['SwResultsStore/results']
  if (isSearching || books.length >= bookCount) return
  const isNewest = beginRequest()
  store.commit('SwResultsStore/set', { isSearching: true })
  try {
    const page = Math.floor(books.length / BOOKS_OF_PAGE)
    const { results } = await fetchSearchResults<LibrarySearchResult>({
      ...(JSON.parse(request) as LibraryRequest),
      page,
    })
    if (isNewest()) store.commit('SwResultsStore/addBooks', results)
  } catch (error) {
    // Scrolling on asks again.
    logger.warn(`No further books: ${error}`)
  }
  if (isNewest()) store.commit('SwResultsStore/set', { isSearching: false })
}

export async function loadMorePassages(store: SearchStore, publicationId: string): Promise<void> {
  const { request, text, books } = store.getters['SwResultsStore/results']
  const from = books.find((book) => book.publicationId === publicationId)?.passages.length ?? 0
  const { language } = JSON.parse(request) as LibraryRequest
  const { passages } = await fetchSearchResults<{ passages: PassageWithText[] }>({
    publicationId,
    language,
    text,
    from,
  })
  const isStillShown = store.getters['SwResultsStore/results'].request === request
  if (isStillShown) store.commit('SwResultsStore/addPassages', { publicationId, passages })
}
