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

const listed = ['Hindu', 'Tao', 'Islam'].map((originalName) => ({
  name: originalName.toLowerCase(),
  originalName,
  genres: ['Parable', 'Poetry'],
}))

async function open(previousPage = 'library') {
  const requests: string[][] = []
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
      mutations: { setLibrarySearcher: (_state, changed) => void (searcher = changed ?? searcher) },
    },
    SwContextStore,
    SwFilterStore,
  })
  store.commit('SwContextStore/setLang', 'en')
  store.subscribeAction({
    after: ({ type, payload }) => {
      if (type === 'SwFilterStore/performToggleCheckedAndSearch') {
        requests.push((payload as { categories: string[] }).categories)
      }
    },
  })
  const mounted = await mountForTest(CategoryFilter, { store, props: { search: true } })
  unmount = mounted.unmount
  const { element } = mounted
  return {
    store,
    requests,
    press: (title: string) => element.querySelector<HTMLElement>(`[title="${title}"]`)?.click(),
    marked: (name: string) =>
      [...element.querySelectorAll<HTMLElement>(`.${name}`)].map((button) => button.title),
    getSearcher: () => searcher,
  }
}

test('quick presses ask once, for the last choice, and leave the words of the library filter alone', async () => {
  const { store, requests, press, marked, getSearcher } = await open()
  store.commit('SwFilterStore/setCategories', { lang: 'en', categories: listed })
  await expect.poll(() => requests).toEqual([['tao']])
  vi.useFakeTimers()
  press('Hindu')
  press('Islam')
  press('Tao')
  await vi.advanceTimersByTimeAsync(500)
  expect(requests.slice(1)).toEqual([['hindu', 'islam']])
  vi.useRealTimers()
  await expect.poll(() => marked('active')).toEqual(['Hindu', 'Islam'])
  expect(getSearcher()).toMatchObject({ term: 'night', categories: ['Hindu', 'Islam'] })
})

test('what is checked among the results marks its button, a genre with a ring', async () => {
  const { store, requests, marked } = await open('slug')
  store.commit('SwFilterStore/setCategories', { lang: 'en', categories: listed })
  await expect.poll(() => requests).toHaveLength(1)
  const lang = 'en'
  await store.dispatch('SwFilterStore/toggleChecked', { lang, category: 'tao' })
  await store.dispatch('SwFilterStore/toggleChecked', { lang, category: 'hindu', genre: 'Poetry' })
  await store.dispatch('SwFilterStore/toggleChecked', { lang, category: 'islam' })
  await expect.poll(() => [marked('active'), marked('child-active')]).toEqual([['Islam'], ['Hindu']])
  expect(requests).toHaveLength(1)
})
