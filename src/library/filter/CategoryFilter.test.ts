import { afterEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import CategoryFilter from '@/library/filter/CategoryFilter.vue'
import { SwContextStore } from '@/search/SwContextStore'
import { SwFilterStore } from '@/search/SwFilterStore'

let unmount = () => {}
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

const categories = ['Hindu', 'Tao', 'Islam'].map((originalName) => ({
  name: originalName.toLowerCase(),
  originalName,
  genres: ['Parable', 'Poetry'],
}))

/** Shows the buttons of the search page. In the library, the user has searched for "night" in the category "Tao". */
async function showSearchPageButtons(previousPage = 'library') {
  const searchedCategories: string[][] = []
  let searcher = new LibrarySearcher({ state: 'library', lang: 'en', term: 'night', categories: ['Tao'] })
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        brand: () => 'vorla',
        currentLanguageGetter: () => 'en',
        getPreviousRoute: () => ({ name: previousPage, query: {}, params: {} }) as never,
      },
    },
    LibraryStore: {
      getters: { getLibrarySearcher: () => searcher, getCategorySearcher: () => null },
      mutations: { setLibrarySearcher: (_state, newSearcher) => void (searcher = newSearcher ?? searcher) },
    },
    SwContextStore,
    SwFilterStore,
  })
  store.commit('SwContextStore/setLang', 'en')
  store.subscribeAction({
    after: ({ type, payload }) => {
      if (type === 'SwFilterStore/performToggleCheckedAndSearch') {
        searchedCategories.push((payload as { categories: string[] }).categories)
      }
    },
  })
  const mounted = await mountForTest(CategoryFilter, { store, props: { search: true } })
  unmount = mounted.unmount
  const { element } = mounted
  return {
    store,
    searchedCategories,
    click: (title: string) => element.querySelector<HTMLElement>(`[title="${title}"]`)?.click(),
    listButtonsWithClass: (name: string) =>
      [...element.querySelectorAll<HTMLElement>(`.${name}`)].map((button) => button.title),
    getLibrarySearcher: () => searcher,
  }
}

test('quick clicks on several buttons start one search, and the library keeps its search text', async () => {
  const { store, searchedCategories, click, listButtonsWithClass, getLibrarySearcher } =
    await showSearchPageButtons()
  store.commit('SwFilterStore/setCategories', { lang: 'en', categories })
  await expect.poll(() => searchedCategories).toEqual([['tao']])
  vi.useFakeTimers()
  click('Hindu')
  click('Islam')
  click('Tao')
  await vi.advanceTimersByTimeAsync(500)
  expect(searchedCategories.slice(1)).toEqual([['hindu', 'islam']])
  vi.useRealTimers()
  await expect.poll(() => listButtonsWithClass('active')).toEqual(['Hindu', 'Islam'])
  expect(getLibrarySearcher()).toMatchObject({ term: 'night', categories: ['Hindu', 'Islam'] })
})

test('the buttons show which categories and genres are checked in the search results', async () => {
  const { store, searchedCategories, listButtonsWithClass } = await showSearchPageButtons('slug')
  store.commit('SwFilterStore/setCategories', { lang: 'en', categories })
  await expect.poll(() => searchedCategories).toHaveLength(1)
  const lang = 'en'
  await store.dispatch('SwFilterStore/toggleChecked', { lang, category: 'tao' })
  await store.dispatch('SwFilterStore/toggleChecked', { lang, category: 'hindu', genre: 'Poetry' })
  await store.dispatch('SwFilterStore/toggleChecked', { lang, category: 'islam' })
  await expect
    .poll(() => [listButtonsWithClass('active'), listButtonsWithClass('child-active')])
    .toEqual([['Islam'], ['Hindu']])
  expect(searchedCategories).toHaveLength(1)
})
