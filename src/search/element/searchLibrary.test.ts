/*
 * Checks that a successful response without a list of results counts as a failed search and not as
 * an empty one. The request is mocked, so the real path through `searchLibrary` and
 * `fetchSearchResults` runs up to the store.
 */
import { expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { RequestService } from '@/data/RequestService'
import { searchLibrary } from '@/search/element/searchLibrary'
import { SwResultsStore } from '@/search/element/SwResultsStore'
import { SwContextStore } from '@/search/SwContextStore'
import { SwFilterStore } from '@/search/SwFilterStore'

// The inner brackets hold the arguments, so the second case passes an empty array as the data.
test.each([[{}], [[]], [{ results: null }]])(
  'if the server answers a search with %j, the page shows that it has failed',
  async (data) => {
    const store = createStoreForTest({
      SwContextStore,
      SwFilterStore,
      SwResultsStore,
      SwSearchStore: { getters: { getSearchText: () => 'umbrellas' } },
    })
    // Without a language, `searchLibrary` returns before it sends a request.
    store.commit('SwContextStore/setLang', 'en')
    vi.spyOn(RequestService, 'request').mockResolvedValue({ ok: true, status: 200, statusText: 'OK', data })
    await searchLibrary(store)
    expect(store.getters['SwResultsStore/results']).toMatchObject({ books: [], hasFailed: true })
  },
)
