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

async function open(searcher = new LibrarySearcher({ state: 'library', lang: 'en' }), showExtra = true) {
  const store = createCardStoreForTest()
  const libraryView = new PublicationLibrary().addRecords(
    { en: books.map((book) => ({ ...book, type: 'Book', language: 'en', category: 'Novels' })) },
    'Book',
    'remote',
  )
  store.commit('LibraryStore/setLibraryData', { storeKey: 'books', libraryView })
  const changes: LibrarySearcher[] = []
  const props = reactive({
    searcher: ref(searcher),
    showExtra,
    onChange(changed: LibrarySearcher) {
      changes.push(changed)
      props.searcher = changed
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
    changes,
    input: element.querySelector('input')!,
    press: async (text: string) => {
      findButton(text)?.click()
      await nextTick()
    },
    showFurther: async () => {
      element.querySelector<HTMLElement>('.further-filters-opener')?.click()
      await nextTick()
    },
    getChips: () =>
      [...element.querySelectorAll('.v-chip')].map((chip) => chip.textContent?.trim().replace(/\s+/g, ' ')),
  }
}

test('quick typing changes the searcher once, an empty field at once', async () => {
  vi.useFakeTimers()
  const { input, changes } = await open()
  const type = async (text: string) => {
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true }))
    await nextTick()
  }
  for (const text of ['a', 'ab', 'abc']) await type(text)
  await vi.advanceTimersByTimeAsync(499)
  expect(changes).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(changes.map(({ term }) => term)).toEqual(['abc'])
  await type('')
  expect(changes.map(({ term }) => term)).toEqual(['abc', ''])
})

test('what is chosen shows as chips and goes into the searcher, with the rest of the one in force', async () => {
  const inForce = new LibrarySearcher({
    state: 'library',
    lang: 'en',
    categories: ['Novels'],
    authorSlug: 'x',
  })
  const { press, showFurther, getChips, changes } = await open(inForce)
  await showFurther()
  await press('With audio')
  await press('1-5 hours')
  await press('Humour')
  expect(changes.at(-1)).toMatchObject({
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
  await press('Reset filters')
  expect(getChips()).toEqual([])
  expect(changes.at(-1)).toMatchObject({ audio: false, genres: [], isCollectionIncluded: false })
})

test('the level slider speaks of the levels that there are, and its full range of none', async () => {
  const { element, showFurther, getChips, changes } = await open()
  await showFurther()
  const [lowest] = element.querySelectorAll<HTMLElement>('.v-slider-thumb')
  const press = async (key: string) => {
    for (const type of ['keydown', 'keyup']) {
      lowest?.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true }))
      await nextTick()
    }
  }
  await press('ArrowRight')
  await expect.poll(() => changes.at(-1)?.difficultyRange).toEqual([5, 12])
  expect(getChips()).toEqual(['Reset filters', 'Reading level 5 - 12 2'])
  await press('ArrowLeft')
  await expect.poll(() => changes.at(-1)?.difficultyRange).toBeNull()
  expect(getChips()).toEqual([])
})

test('Back closes the open filter, but first what lies over it', async () => {
  const { store, element, showFurther } = await open()
  await showFurther()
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
