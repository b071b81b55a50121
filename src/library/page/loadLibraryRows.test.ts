import { afterEach, expect, test, vi } from 'vitest'
import { shallowReactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { loadLibraryRows } from '@/library/page/loadLibraryRows'

interface InitialState {
  language?: string
  searcher?: LibrarySearcher | null
  newBookIds?: string[]
}

function createStore({ language = 'en', searcher = null, newBookIds = [] }: InitialState) {
  const newBooks = PromiseUtils.createDeferred()
  const state = shallowReactive({ language, searcher })
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getLibraryLanguages: () => ['en', 'fa'],
        currentLanguageGetter: () => state.language,
        getPageCanonicalLinkSetting: () => (path: string) => ({
          hid: 'canonical',
          rel: 'canonical',
          href: path,
        }),
      },
      mutations: { setCurrentLanguage: (_state, language) => void (state.language = language ?? 'en') },
    },
    LibraryStore: {
      getters: {
        getLibrarySearcher: () => state.searcher,
        getNewBookIds: () => newBookIds,
        hasCategoryInfo: () => true,
      },
      actions: {
        initState: async () => null,
        getNewBookIds: () => newBooks.promise,
        loadPublicationCategoryInfo: () => new Promise<void>(() => undefined),
        applyLibraryFilter: async (_store, applied) => void (state.searcher = applied),
      },
    },
  })
  return { store, state, newBooks }
}

afterEach(() => vi.useRealTimers())

test.each([
  ['fa', 'en', 'fa', 'library_fa'],
  ['xx', 'en', 'en', 'library'],
  ['xx', 'fa', 'fa', 'library_fa'],
])(
  'the URL "/library_%s", opened in the language "%s", shows the books in "%s" and has the canonical link "%s"',
  async (code, language, shownLanguage, name) => {
    const { store, state } = createStore({ language, newBookIds: ['7'] })
    const { href } = await loadLibraryRows(store, code)
    expect([state.language, state.searcher?.lang, href]).toEqual([shownLanguage, shownLanguage, name])
  },
)

test.each([
  ['en', 'fox'],
  ['fa', ''],
])(
  'after a search for "fox" in the language "%s", the English library opens with the search text "%s"',
  async (lang, term) => {
    const searcher = new LibrarySearcher({ lang, term: 'fox' })
    const { store, state } = createStore({ searcher, newBookIds: ['7'] })
    await loadLibraryRows(store)
    expect(state.searcher?.term).toBe(term)
  },
)

test('the rows of the library appear only when the new books are loaded, so that they do not move afterwards', async () => {
  const { store, state, newBooks } = createStore({})
  const loading = loadLibraryRows(store)
  await PromiseUtils.wait(0)
  expect(state.searcher).toBeNull()
  newBooks.resolve()
  await loading
  expect(state.searcher).not.toBeNull()
})

test('a language that the user chooses while the catalogue is loading is kept', async () => {
  const { store, state, newBooks } = createStore({})
  const loading = loadLibraryRows(store)
  store.commit('ContextStore/setCurrentLanguage', 'fa')
  newBooks.resolve()
  await loading
  expect(state.searcher?.lang).toBe('fa')
})

test('the books on the device are shown after three seconds if the server does not respond', async () => {
  vi.useFakeTimers()
  const { store, state } = createStore({})
  void loadLibraryRows(store)
  await vi.advanceTimersByTimeAsync(3000)
  expect(state.searcher).not.toBeNull()
})
