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

const passage = (number: number, publicationId = 'shown') => ({
  docId: `${publicationId}/${number}`,
  publicationId,
  slug: publicationId,
  paraId: `para_${number}`,
  locator: `${number}.0.4`,
})

async function open({ isFromSearch = false, isPlaying = false, found = [passage(12), passage(3)] } = {}) {
  const query = { stems: ['word'], standAloneWords: ['Word'], quotes: [] }
  const data = { passages: found, query, totalResults: found.length }
  vi.spyOn(RequestService, 'request').mockResolvedValue({ ok: true, status: 200, statusText: 'OK', data })
  const opened = vi.spyOn(PublicationNavigateLogicService, 'openPublication').mockResolvedValue()
  const events: string[] = []
  const toasters: unknown[] = []
  const voice = ref(isPlaying)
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
      getters: { isAudioPlaying: () => voice.value },
      actions: { pause: async () => void (voice.value = false) },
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
  const find = () => store.dispatch('SwSearchStore/setSearchText', 'word')
  const press = (name: string) => element.querySelector<HTMLElement>(`.${name}`)?.click()
  const place = () => element.querySelector('[role=status]')?.textContent
  const openedPlaces = () => opened.mock.calls.map(([, , request]) => request?.paragraphId)
  return { store, voice, events, toasters, find, press, place, openedPlaces }
}

test('in the book one steps through its passages in the order of the text, and no further than the last', async () => {
  const { find, press, place, openedPlaces, events } = await open()
  expect(place()).toBe('0/0')
  void find()
  await expect.poll(place).toBe('1/2')
  press('result-nav-next')
  await expect.poll(place).toBe('2/2')
  press('result-nav-next')
  press('result-nav-prev')
  await expect.poll(place).toBe('1/2')
  expect(openedPlaces()).toEqual(['3.0.4', '12.0.4', '3.0.4'])
  expect(events.filter((type) => type.startsWith('navigate'))).toEqual([
    'navigateNextSearchSent',
    'navigatePrevSearchSent',
  ])
})

test('Enter goes on, Escape closes, and the focus returns to where it was; Back closes it too', async () => {
  document.body.insertAdjacentHTML('beforeend', '<button id="opener">Search</button>')
  const opener = document.getElementById('opener')!
  onTestFinished(() => opener.remove())
  opener.focus()
  const { events, place } = await open()
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT')
  // The first Enter searches, without waiting for more letters.
  await userEvent.keyboard('word{Enter}')
  await expect.poll(place).toBe('1/2')
  await userEvent.keyboard('{Enter}')
  await expect.poll(place).toBe('2/2')
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}')
  await expect.poll(place).toBe('1/2')
  await userEvent.keyboard('{Escape}')
  expect(events).toContain('closeSearchNavBar')
  expect(pagePopups.closeLast()).toBe(true)
  expect(events.filter((type) => type === 'closeSearchNavBar')).toHaveLength(2)
  unmount()
  unmount = () => {}
  expect(document.activeElement).toBe(opener)
})

test('from the search page one goes on from the passage that was opened there, and its words stay', async () => {
  const found = [passage(2), passage(5), passage(9)]
  const { store, press, place } = await open({ isFromSearch: true, found })
  await expect.poll(place).toBe('2/3')
  // Back leads to the results at once.
  expect(pagePopups.isAnyOpen()).toBe(false)
  press('close-icon')
  expect(store.getters['SwSearchStore/getSearchText']).toBe('word')
})

test('a passage of another book opens nothing', async () => {
  const { find, place, openedPlaces, events } = await open({ found: [passage(1, 'other')] })
  void find()
  await expect.poll(place).toBe('No results')
  expect([openedPlaces(), events]).toEqual([[], ['textChanged', 'noResultsInsideBook']])
})

test('the voice falls silent for a search; when it speaks again the search ends', async () => {
  const { voice, events } = await open({ isPlaying: true })
  await expect.poll(() => voice.value).toBe(false)
  expect(events).toEqual([])
  voice.value = true
  await expect.poll(() => events).toEqual(['closeSearchNavBar'])
})

test('a closed search offers the way back to where was read', async () => {
  const { toasters } = await open()
  unmount()
  unmount = () => {}
  expect(toasters).toEqual([
    expect.objectContaining({ returnToReadingPosition: true, publicationId: 'shown' }),
  ])
})
