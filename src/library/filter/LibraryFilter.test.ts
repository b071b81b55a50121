import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick, reactive, ref } from 'vue'
import { pagePopups } from '@/controls/popups/pagePopups'
import { mountForTest } from '@/layouts/mountForTest'
import { createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import LibraryFilter from '@/library/filter/LibraryFilter.vue'

const HOUR = 3_600_000
const books = [
  { id: 'a', name: 'Boats', difficulty: 3.2, readingTime: HOUR / 2, genres: ['Sea Stories'], audio: true },
  { id: 'b', name: 'Bread', difficulty: 5, readingTime: 2 * HOUR, genres: ['Humour'] },
  { id: 'c', name: 'Barns', difficulty: 12, readingTime: 9 * HOUR, genres: ['Humour', 'Work'] },
]

beforeEach(() => page.viewport(1400, 900))
afterEach(() => void vi.useRealTimers())

async function showFilter(searcher = new LibrarySearcher({ state: 'library', lang: 'en' })) {
  const store = createCardStoreForTest()
  const libraryView = new PublicationLibrary().addRecords(
    { en: books.map((book) => ({ ...book, type: 'Book', language: 'en', category: 'Novels' })) },
    'Book',
    'remote',
  )
  store.commit('LibraryStore/setLibraryData', { storeKey: 'books', libraryView })
  const emittedSearchers: LibrarySearcher[] = []
  const props = reactive({
    searcher: ref(searcher),
    showExtra: true,
    onChange(newSearcher: LibrarySearcher) {
      emittedSearchers.push(newSearcher)
      props.searcher = newSearcher
    },
  })
  const { element } = await mountForTest(LibraryFilter, { store, props })
  const findButton = (text: string) =>
    [...element.querySelectorAll<HTMLElement>('button, .v-chip')].find((button) =>
      button.textContent?.trim().startsWith(text),
    )
  return {
    store,
    element,
    props,
    emittedSearchers,
    input: element.querySelector('input')!,
    click: async (text: string) => {
      findButton(text)?.click()
      await nextTick()
    },
    openFurtherFilters: async () => {
      element.querySelector<HTMLElement>('.further-filters-opener')?.click()
      await nextTick()
    },
    getChips: () =>
      [...element.querySelectorAll('.v-chip')].map((chip) => chip.textContent?.trim().replace(/\s+/g, ' ')),
  }
}

test('quick typing emits one searcher after a pause, and an empty field emits one immediately', async () => {
  vi.useFakeTimers()
  const { input, emittedSearchers } = await showFilter()
  const type = async (text: string) => {
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true }))
    await nextTick()
  }
  for (const text of ['a', 'ab', 'abc']) await type(text)
  await vi.advanceTimersByTimeAsync(499)
  expect(emittedSearchers).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(emittedSearchers.map(({ term }) => term)).toEqual(['abc'])
  await type('')
  expect(emittedSearchers.map(({ term }) => term)).toEqual(['abc', ''])
})

test('selected filters appear as chips, and the new searcher keeps its categories and author', async () => {
  const currentSearcher = new LibrarySearcher({
    state: 'library',
    lang: 'en',
    categories: ['Novels'],
    authorSlug: 'x',
  })
  const { click, openFurtherFilters, getChips, emittedSearchers } = await showFilter(currentSearcher)
  await openFurtherFilters()
  await click('With audio')
  await click('1-5 hours')
  await click('Humour')
  expect(emittedSearchers.at(-1)).toMatchObject({
    categories: ['Novels'],
    authorSlug: 'x',
    audio: true,
    genres: ['Humour'],
    durations: [[HOUR, 5 * HOUR]],
    isCollectionIncluded: true,
  })
  expect(getChips().map((chip) => chip?.replace(/ \d+$/, ''))).toEqual([
    'Reset filters',
    'Humour',
    '1-5 hours',
    'With audio',
  ])
  await click('Reset filters')
  expect(getChips()).toEqual([])
  expect(emittedSearchers.at(-1)).toMatchObject({ audio: false, genres: [], isCollectionIncluded: false })
})

test('the chip of another duration shows its number of books before the page has started the new search', async () => {
  const currentSearcher = new LibrarySearcher({ state: 'library', lang: 'en', durations: [[0, HOUR]] })
  const { props, click, openFurtherFilters, getChips } = await showFilter(currentSearcher)
  props.onChange = () => undefined
  await openFurtherFilters()
  await click('1-5 hours')
  expect(getChips()).toContain('1-5 hours 1')
})

test('the level slider moves between the levels of the books, and its full range removes the filter', async () => {
  const { element, openFurtherFilters, getChips, emittedSearchers } = await showFilter()
  await openFurtherFilters()
  const [lowest] = element.querySelectorAll<HTMLElement>('.v-slider-thumb')
  const pressKey = async (key: string) => {
    for (const type of ['keydown', 'keyup']) {
      lowest?.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }))
      await nextTick()
    }
  }
  await pressKey('ArrowRight')
  await expect.poll(() => emittedSearchers.at(-1)?.difficultyRange).toEqual([5, 12])
  expect(getChips()).toEqual(['Reset filters', 'Reading level 5 - 12 2'])
  await pressKey('ArrowLeft')
  await expect.poll(() => emittedSearchers.at(-1)?.difficultyRange).toBeNull()
  expect(getChips()).toEqual([])
})

test('the back button closes a popup above the further filters first, and then the filters', async () => {
  const { store, element, openFurtherFilters } = await showFilter()
  await openFurtherFilters()
  store.commit('ManagePopupStore/addOpenedPopup', { name: 'AppMenuWrapper', shown: true, popupContext: {} })
  await nextTick()
  expect(pagePopups.closeLast()).toBe(false)
  store.commit('ManagePopupStore/removeFromOpenedPopup', { name: 'AppMenuWrapper' })
  await nextTick()
  expect(pagePopups.closeLast()).toBe(true)
  await nextTick()
  expect(element.querySelector('.further-filters')).toBeNull()
  expect(pagePopups.isAnyOpen()).toBe(false)
})
