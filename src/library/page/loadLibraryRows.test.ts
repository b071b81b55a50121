import { afterEach, expect, test, vi } from 'vitest'
import { shallowReactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { loadLibraryRows } from '@/library/page/loadLibraryRows'

interface Held {
  language?: string
  searcher?: LibrarySearcher | null
  newBookIds?: string[]
}

function createStore({ language = 'en', searcher = null, newBookIds = [] }: Held) {
  const newBooks = PromiseUtils.createDeferred()
  const held = shallowReactive({ language, searcher })
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getLibraryLanguages: () => ['en', 'fa'],
        currentLanguageGetter: () => held.language,
        getPageCanonicalLinkSetting: () => (path: string) => ({
          hid: 'canonical',
          rel: 'canonical',
          href: path,
        }),
      },
      mutations: { setCurrentLanguage: (_state, chosen) => void (held.language = chosen ?? 'en') },
    },
    LibraryStore: {
      getters: {
        getLibrarySearcher: () => held.searcher,
        getNewBookIds: () => newBookIds,
        hasCategoryInfo: () => true,
      },
      actions: {
        initState: async () => null,
        getNewBookIds: () => newBooks.promise,
        loadPublicationCategoryInfo: () => new Promise<void>(() => undefined),
        applyLibraryFilter: async (_store, applied) => void (held.searcher = applied),
      },
    },
  })
  return { store, held, newBooks }
}

afterEach(() => vi.useRealTimers())

test.each([
  ['fa', 'en', 'fa', 'library_fa'],
  ['xx', 'en', 'en', 'library'],
  ['xx', 'fa', 'fa', 'library_fa'],
])('/library_%s in "%s" shows "%s" and is called %s', async (code, language, shown, name) => {
  const { store, held } = createStore({ language, newBookIds: ['7'] })
  const { href } = await loadLibraryRows(store, code)
  expect([held.language, held.searcher?.lang, href]).toEqual([shown, shown, name])
})

test.each([
  ['en', 'fox'],
  ['fa', ''],
])('a search in "%s" comes back to the English library as "%s"', async (lang, term) => {
  const searcher = new LibrarySearcher({ lang, term: 'fox' })
  const { store, held } = createStore({ searcher, newBookIds: ['7'] })
  await loadLibraryRows(store)
  expect(held.searcher?.term).toBe(term)
})

test('the first rows wait for the new books, so that these do not push them away', async () => {
  const { store, held, newBooks } = createStore({})
  const loading = loadLibraryRows(store)
  await PromiseUtils.wait(0)
  expect(held.searcher).toBeNull()
  newBooks.resolve()
  await loading
  expect(held.searcher).not.toBeNull()
})

test('a language that is chosen while the first rows are on their way stays', async () => {
  const { store, held, newBooks } = createStore({})
  const loading = loadLibraryRows(store)
  store.commit('ContextStore/setCurrentLanguage', 'fa')
  newBooks.resolve()
  await loading
  expect(held.searcher?.lang).toBe('fa')
})

test('the books on the device do not wait for a server that is away', async () => {
  vi.useFakeTimers()
  const { store, held } = createStore({})
  void loadLibraryRows(store)
  await vi.advanceTimersByTimeAsync(3000)
  expect(held.searcher).not.toBeNull()
})
