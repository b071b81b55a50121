import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { ref } from 'vue'
import { pagePopups } from '@/controls/popups/pagePopups'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { bookMutations } from '@/reader/publication/book/bookMutations'
import { createBookState } from '@/reader/publication/book/BookState'
import SearchNavigation from '@/reader/search/SearchNavigation.vue'
import type { SearchNavigationEvent } from '@/reader/search/SearchNavigationEvent'
import { RequestService } from '@/data/RequestService'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { SwContextStore } from '@/search/SwContextStore'
import { SwNavigationStore } from '@/search/SwNavigationStore'
import { SwSearchStore } from '@/search/SwSearchStore'

let unmount = () => {}

afterEach(() => {
  unmount()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const createPassage = (number: number, publicationId = 'shown') => ({
  docId: `${publicationId}/${number}`,
  publicationId,
  slug: publicationId,
  paraId: `para_${number}`,
  locator: `${number}.0.4`,
})

async function mountSearchBar({
  isFromSearch = false,
  isPlaying = false,
  found = [createPassage(12), createPassage(3)],
} = {}) {
  const query = { stems: ['word'], standAloneWords: ['Word'], quotes: [] }
  const data = { passages: found, query, totalResults: found.length }
  vi.spyOn(RequestService, 'request').mockResolvedValue({ ok: true, status: 200, statusText: 'OK', data })
  const openPublication = vi.spyOn(PublicationNavigateLogicService, 'openPublication').mockResolvedValue()
  const events: string[] = []
  const toasters: unknown[] = []
  const isNarrationPlaying = ref(isPlaying)
  const store = createStoreForTest({
    BookStore: {
      state: createBookState,
      getters: { getNavigationIndex: ({ searchNavigation }) => searchNavigation.navigateIndex },
      mutations: {
        setSearchNavigation: bookMutations.setSearchNavigation,
        updateSearchNavigation: bookMutations.updateSearchNavigation,
        resetSearchNavigation: bookMutations.resetSearchNavigation,
      },
      actions: {
        resetSearchNavigation: async ({ commit }) => commit('BookStore/resetSearchNavigation'),
      },
    },
    ContextStore: {
      getters: {
        appState: () => 'slug',
        brand: () => 'qor',
        env: () => 'production',
        getIsBookSearchShown: () => true,
        getIsFromSearchShown: () => isFromSearch,
        getIsProgressbarCompact: () => true,
        getSystemLanguage: () => 'en',
        isOnline: () => true,
      },
      actions: { setSearchLoaded: async () => undefined },
    },
    LibraryStore: { getters: { getPublicationById: () => () => null } },
    ManagePopupStore: { actions: { openToaster: async (_store, toaster) => void toasters.push(toaster) } },
    OpenParameterStore: { getters: { getPublicationType: () => 'Book' } },
    PlaybackStore: {
      getters: { isAudioPlaying: () => isNarrationPlaying.value },
      actions: { pause: async () => void (isNarrationPlaying.value = false) },
    },
    ProgressStore: { getters: { isLastReadingPositionInsideReadingArea: () => () => false } },
    PublicationStore: { getters: { getBookLanguage: () => 'en', isCompilationOpen: () => false } },
    SwContextStore,
    SwNavigationStore,
    SwSearchStore,
    UserStore: { getters: { isGuestUser: () => true } },
  })
  store.commit('SwSearchStore/setText', isFromSearch ? 'word' : '')
  if (isFromSearch) {
    store.commit('SwContextStore/setOpenedPublicationId', 'shown')
    store.commit('SwNavigationStore/setDocId', 'shown/5')
  }
  const props = {
    publicationId: 'shown',
    onSearchNavigationEvent: ({ type }: SearchNavigationEvent) => events.push(type),
  }
  const mounted = await mountForTest(SearchNavigation, { store, props })
  unmount = mounted.unmount
  const { element } = mounted
  await expect.poll(() => element.querySelector('input')).toBeTruthy()
  const search = () => store.dispatch('SwSearchStore/setSearchText', 'word')
  const click = (name: string) => element.querySelector<HTMLElement>(`.${name}`)?.click()
  const getStatus = () => element.querySelector('[role=status]')?.textContent
  const getOpenedLocators = () => openPublication.mock.calls.map(([, , request]) => request?.paragraphId)
  return { store, isNarrationPlaying, events, toasters, search, click, getStatus, getOpenedLocators }
}

test('the search buttons open the passages in the order of the text, and the last passage has no next one', async () => {
  const { search, click, getStatus, getOpenedLocators, events } = await mountSearchBar()
  expect(getStatus()).toBe('0/0')
  void search()
  await expect.poll(getStatus).toBe('1/2')
  click('result-nav-next')
  await expect.poll(getStatus).toBe('2/2')
  click('result-nav-next')
  click('result-nav-prev')
  await expect.poll(getStatus).toBe('1/2')
  expect(getOpenedLocators()).toEqual(['3.0.4', '12.0.4', '3.0.4'])
  expect(events.filter((type) => type.startsWith('navigate'))).toEqual([
    'navigateNextSearchSent',
    'navigatePrevSearchSent',
  ])
})

test('with the keyboard, Enter opens the next passage and Escape closes the search', async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="opener">Search</button>')
  const opener = document.getElementById('opener')!
  onTestFinished(() => opener.remove())
  opener.focus()
  const { events, getStatus } = await mountSearchBar()
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT')
  // The first Enter starts the search immediately. Otherwise, it would wait for more letters.
  await userEvent.keyboard('word{Enter}')
  await expect.poll(getStatus).toBe('1/2')
  await userEvent.keyboard('{Enter}')
  await expect.poll(getStatus).toBe('2/2')
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}')
  await expect.poll(getStatus).toBe('1/2')
  await userEvent.keyboard('{Escape}')
  expect(events).toContain('closeSearchNavBar')
  expect(pagePopups.closeLast()).toBe(true)
  expect(events.filter((type) => type === 'closeSearchNavBar')).toHaveLength(2)
  unmount()
  unmount = () => {}
  expect(document.activeElement).toBe(opener)
})

test('for a result of the search page, navigation starts at the opened passage, and closing keeps the search text', async () => {
  const found = [createPassage(2), createPassage(5), createPassage(9)]
  const { store, click, getStatus } = await mountSearchBar({ isFromSearch: true, found })
  await expect.poll(getStatus).toBe('2/3')
  // The back button returns to the search results, so the bar does not handle it.
  expect(pagePopups.isAnyOpen()).toBe(false)
  click('close-icon')
  expect(store.getters['SwSearchStore/getSearchText']).toBe('word')
})

test('a passage of another book is not opened', async () => {
  const { search, getStatus, getOpenedLocators, events } = await mountSearchBar({
    found: [createPassage(1, 'other')],
  })
  void search()
  await expect.poll(getStatus).toBe('No results')
  expect([getOpenedLocators(), events]).toEqual([[], ['textChanged', 'noResultsInsideBook']])
})

test('opening the search pauses the narration, and playing it again closes the search', async () => {
  const { isNarrationPlaying, events } = await mountSearchBar({ isPlaying: true })
  await expect.poll(() => isNarrationPlaying.value).toBe(false)
  expect(events).toEqual([])
  isNarrationPlaying.value = true
  await expect.poll(() => events).toEqual(['closeSearchNavBar'])
})

test('closing the search offers to return to the last reading position', async () => {
  const { toasters } = await mountSearchBar()
  unmount()
  unmount = () => {}
  expect(toasters).toEqual([
    expect.objectContaining({ returnToReadingPosition: true, publicationId: 'shown' }),
  ])
})
