/*
 * Reacts to the opened book and the search text in the store. When either changes and
 * `getShouldTriggerInput` is true, the stored passages are emptied first, and a request follows
 * only if a book is open and the text is long enough. Errors are logged and go no further.
 */
import { watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { isLongEnoughToSearch } from '@/search/element/isLongEnoughToSearch'
import { type BookSearchResult, fetchSearchResults } from '@/search/element/fetchSearchResults'

const logger = getLogger('SearchElement')

/** Keeps the passages of the opened book as its text is searched for. */
export function watchBookSearch({ getters, commit }: AppStore): void {
  // Created once for each call of `watchBookSearch`, so that all its searches share one tracker.
  const beginRequest = createRequestTracker()

  async function find(): Promise<void> {
    const isNewest = beginRequest()
    // Runs before the checks below, so passages of the previous book or text also disappear when
    // no request follows.
    commit('SwNavigationStore/setNavigation', { passages: [], query: null })
    commit('SwSearchStore/setFoundNothing', false)
    const publicationId = getters['SwContextStore/getOpenedPublicationId']
    const text = getters['SwSearchStore/getSearchText']
    if (!publicationId || !isLongEnoughToSearch(text)) return
    // The language is empty if the library does not have the publication.
    const language = getters['LibraryStore/getPublicationById'](publicationId)?.language ?? ''
    try {
      const { passages, query } = await fetchSearchResults<BookSearchResult>({
        publicationId,
        language,
        text,
      })
      if (!isNewest()) return
      commit('SwNavigationStore/setNavigation', { passages, query })
      commit('SwSearchStore/setFoundNothing', !passages.length)
    } catch (error) {
      logger.warn(`The open book was not searched: ${error}`)
    }
  }

  watch(
    () => [getters['SwContextStore/getOpenedPublicationId'], getters['SwSearchStore/getSearchText']],
    () => {
      // The promise can be ignored because `find` catches the errors of its request.
      if (getters['SwSearchStore/getShouldTriggerInput']) void find()
    },
    { immediate: true },
  )
}
