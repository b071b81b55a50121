/*
 * Keeps the passages in the store in step with the open book and the search text. While
 * `getShouldTriggerInput` is true, a change of either clears the old passages, and a text that is
 * long enough then sends a request. Its answer is stored only if no newer search has begun.
 */
import { watch } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { isLongEnoughToSearch } from '@/search/element/isLongEnoughToSearch'
import { type BookSearchResult, fetchSearchResults } from '@/search/element/fetchSearchResults'

const logger = getLogger('SearchElement')

/** Searches in the open book whenever the book or the search text changes. */
export function searchBookOnChange({ getters, commit }: AppStore): void {
  const beginRequest = createRequestTracker()

  async function searchBook(): Promise<void> {
    // Comes before the early return, so that closing the book or shortening the text also outdates
    // a request that is still running.
    const isNewest = beginRequest()
    commit('SwNavigationStore/setNavigation', { passages: [], query: null })
    commit('SwSearchStore/setFoundNothing', false)
    const publicationId = getters['SwContextStore/getOpenedPublicationId']
    const text = getters['SwSearchStore/getSearchText']
    if (!publicationId || !isLongEnoughToSearch(text)) return
    const language = getters['LibraryStore/getPublicationById'](publicationId)?.language ?? ''
    try {
      const { passages, query } = await fetchSearchResults<BookSearchResult>(
        { publicationId, language, text },
        'passages',
      )
      if (!isNewest()) return
      commit('SwNavigationStore/setNavigation', { passages, query })
      // After a failed request this stays false, so an error does not look like an empty result.
      commit('SwSearchStore/setFoundNothing', !passages.length)
    } catch (error) {
      logger.warn(`The search in the open book has failed: ${error}`)
    }
  }

  watch(
    () => [getters['SwContextStore/getOpenedPublicationId'], getters['SwSearchStore/getSearchText']],
    () => {
      // The flag is read here and not watched, so changing it alone starts no search.
      if (getters['SwSearchStore/getShouldTriggerInput']) void searchBook()
    },
    { immediate: true },
  )
}
