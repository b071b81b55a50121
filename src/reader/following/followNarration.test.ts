import { afterEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { PlaybackStore, PlaybackStates } from '@/reader/narration/PlaybackStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'

const { applyScrollOnScrubberChange } = PublicationScrollLogicService
const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
const page = document.documentElement

/** Each paragraph of four lines, 20 px apart, one word a line: "one" at 0, "two" at 3, "three" at 6, "four" at 11. */
function openText({ isPageMode = false, gap = 0, areaEnd = '40' } = {}) {
  page.classList.add('publication-scroll')
  const style = `font: 16px / 20px sans-serif; margin: 0 0 ${gap}px; white-space: pre-line`
  const paragraphs = Array.from(
    { length: 40 },
    (_, index) => `<p id="para_${index + 1}" class="item" style="${style}">one\ntwo\nthree\nfour</p>`,
  )
  const list = `<div class="book-scroll-class" style="padding: ${TOOLBAR_HEIGHT}px 0 5000px">${paragraphs.join('')}</div>`
  document.body.innerHTML = `<div class="book-scroll-block">${list}</div>`
  const router = createRouter({ history: createMemoryHistory(), routes: [] })
  const store = createStoreForTest({
    AnnotationsStore: { getters: { annotationsIdsByLocator: () => () => [] } },
    ContextStore: {
      state: () => ({ isScrolling: false }),
      getters: { appState: () => 'slug', isAppInBackground: () => false, getIsScrolling: () => false },
      mutations: { setIsScrolling: () => undefined },
    },
    OpenParameterStore: {
      getters: { getPublicationId: () => 'book' },
      mutations: { changeIsOpenFromLink: () => undefined },
      actions: { buildOpenParameters: async () => undefined },
    },
    PlaybackStore: {
      ...PlaybackStore,
      getters: { ...PlaybackStore.getters, getCurrentLocator: () => null },
      actions: { ...PlaybackStore.actions, playFromLocator: async () => undefined },
    },
    ProgressStore: {
      getters: {
        isInsideReadingArea: () => (place) =>
          new RangeLocator(deserialize('1'), deserialize(areaEnd)).contains(place),
      },
    },
    PublicationStore,
    ReadingSettingsStore: { getters: { getIsPageInDefaultScrollingMode: () => isPageMode } },
  })
  store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
  return {
    store,
    speak: (word: string, before: string) => applyScrollOnScrubberChange(store, router, word, before, false),
  }
}

afterEach(() => {
  vi.useRealTimers()
  page.scrollTop = 0
  page.classList.remove('publication-scroll')
  document.body.innerHTML = ''
})

test('line by line, the text moves by the line that was stepped, and not within a line', async () => {
  const { speak } = openText()
  await speak('1.0.1', '1.1.3')
  expect(page.scrollTop).toBe(0)
  await speak('1.3.6', '1.0.3')
  expect(page.scrollTop).toBe(20)
  await speak('2.0.3', '1.11.15')
  expect(page.scrollTop).toBe(40)
})

test('line by line, a far paragraph takes the place of the line before it', async () => {
  vi.useFakeTimers()
  const { speak } = openText({ gap: 300 })
  const getTop = (id: string) => document.getElementById(id)?.getBoundingClientRect().top
  const place = getTop('para_1')
  const arrival = speak('3.0.3', '1.0.3')
  await vi.runAllTimersAsync()
  await arrival
  expect(getTop('para_3')).toBeCloseTo(place ?? NaN, 0)
})

test('line by line, a line that a new layout has put half behind the toolbar comes out again', async () => {
  vi.useFakeTimers()
  const { speak } = openText()
  const getTop = () => document.getElementById('para_3')?.getBoundingClientRect().top ?? NaN
  page.scrollTop = getTop() - TOOLBAR_HEIGHT + 12
  const arrival = speak('3.0.3', '3.0.3')
  await vi.runAllTimersAsync()
  await arrival
  expect(Math.abs(getTop() - TOOLBAR_HEIGHT)).toBeLessThanOrEqual(1)
})

test('a voice that was stopped while the text moved to its line stays silent', async () => {
  vi.useFakeTimers()
  const { store, speak } = openText({ gap: 300 })
  const arrival = speak('3.0.3', '1.0.3')
  await vi.advanceTimersByTimeAsync(100)
  await store.dispatch('PlaybackStore/pause')
  const starts: string[] = []
  store.subscribeAction({ before: ({ type }) => starts.push(type) })
  await vi.runAllTimersAsync()
  await arrival
  expect(starts).toEqual([])
})

test('page by page, nothing moves until the word has passed the bottom; then its line comes to the top', async () => {
  vi.useFakeTimers()
  const { speak } = openText({ isPageMode: true })
  const firstHidden = Math.floor((innerHeight - 48) / 80) + 1
  await speak(`${firstHidden - 1}.0.3`, `${firstHidden - 2}.11.15`)
  expect(page.scrollTop).toBe(0)
  const turn = speak(`${firstHidden + 1}.0.3`, `${firstHidden - 1}.11.15`)
  await vi.runAllTimersAsync()
  await turn
  const top = document.getElementById(`para_${firstHidden + 1}`)?.getBoundingClientRect().top ?? NaN
  expect(Math.abs(top - TOOLBAR_HEIGHT)).toBeLessThanOrEqual(1)
})

test.each([
  ['page by page', true],
  ['line by line', false],
])('%s, a word that a new layout has moved far down comes back', async (_mode, isPageMode) => {
  vi.useFakeTimers()
  const { speak } = openText({ isPageMode, areaEnd: '10' })
  const arrival = speak('30.3.6', '30.0.3')
  await vi.runAllTimersAsync()
  await arrival
  const top = document.getElementById('para_30')?.getBoundingClientRect().top ?? NaN
  expect(Math.abs(top + 20 - TOOLBAR_HEIGHT)).toBeLessThanOrEqual(1)
})

test.each([
  ['a word that is not drawn moves nothing', '90', 500],
  ['whoever has jumped away from all drawn text stays there', '30', 5000],
])('page by page, %s', async (_rule, paragraph, top) => {
  vi.useFakeTimers()
  const { speak } = openText({ isPageMode: true })
  page.scrollTop = top
  const arrival = speak(`${paragraph}.3.6`, `${paragraph}.0.3`)
  await vi.runAllTimersAsync()
  await arrival
  expect(page.scrollTop).toBe(top)
})

test('page by page, the text goes along to a paragraph that lies too far away to be drawn', async () => {
  const { store, speak } = openText({ isPageMode: true })
  const places: unknown[] = []
  store.subscribeAction({
    before: ({ type, payload }) => type === 'OpenParameterStore/buildOpenParameters' && places.push(payload),
  })
  await speak('90.0.3', '3.11.15')
  await speak('90.3.6', '90.0.3')
  expect(places).toEqual([{ paragraphId: 'para_90' }])
})

test('the word that follows a press does not move the text', async () => {
  const { store, speak } = openText()
  store.commit('PublicationStore/setFabButtonPressed', true)
  await speak('1.3.6', '1.0.3')
  expect(page.scrollTop).toBe(0)
  await speak('1.3.6', '1.0.3')
  expect(page.scrollTop).toBe(20)
})
