import { afterEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { PlaybackStore, PlaybackStates } from '@/reader/narration/PlaybackStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { deserialize, type InTextRangeLocator, RangeLocator } from '@/reader/text/LocatorModel'

const { applyScrollOnScrubberChange } = PublicationScrollLogicService
const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
const page = document.documentElement

/** Shows 40 paragraphs. Each has four lines, 20 px high, with one word at the offsets 0, 3, 6 and 11. */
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
        isInsideReadingArea: () => (locator) =>
          new RangeLocator(deserialize('1'), deserialize(areaEnd)).contains(locator),
      },
    },
    PublicationStore: {
      ...PublicationStore,
      getters: {
        ...PublicationStore.getters,
        getParaIdFromStartToEnd: () => (firstParaId) => [firstParaId],
        isElementVoiced: () => () => true,
      },
    },
    ReadingSettingsStore: { getters: { getIsPageInDefaultScrollingMode: () => isPageMode } },
  })
  store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
  return {
    store,
    router,
    speak: (word: string, previousWord: string) =>
      applyScrollOnScrubberChange(store, router, word, previousWord, false),
  }
}

afterEach(() => {
  vi.useRealTimers()
  page.scrollTop = 0
  page.classList.remove('publication-scroll')
  document.body.innerHTML = ''
})

test('a paragraph does not play if the user pauses while the text scrolls to it', async () => {
  const { store } = openText()
  const request = PublicationLogicService.playAudioFromParaId(store, { paraId: 'para_30' })
  await store.dispatch('PlaybackStore/pause')
  await request
  expect(page.scrollTop).toBeGreaterThan(0)
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
})

test('a selected passage does not play if the user pauses while the text scrolls to it', async () => {
  const { store, router } = openText({ areaEnd: '10' })
  const onPlay = vi.fn()
  store.subscribeAction({ before: ({ type }) => type === 'PlaybackStore/playFromLocator' && onPlay() })
  const passage = deserialize('30.0.3') as InTextRangeLocator
  const request = PublicationLogicService.playAudioFromInTextRangeLocator(store, router, passage)
  await store.dispatch('PlaybackStore/pause')
  await request
  expect(page.scrollTop).toBeGreaterThan(0)
  expect(onPlay).not.toHaveBeenCalled()
})

test('in line-by-line mode, the text scrolls by one line when the narration moves to the next line', async () => {
  const { speak } = openText()
  await speak('1.0.1', '1.1.3')
  expect(page.scrollTop).toBe(0)
  await speak('1.3.6', '1.0.3')
  expect(page.scrollTop).toBe(20)
  await speak('2.0.3', '1.11.15')
  expect(page.scrollTop).toBe(40)
})

test('in line-by-line mode, a distant paragraph scrolls to the height of the previous line', async () => {
  vi.useFakeTimers()
  const { speak } = openText({ gap: 300 })
  const getTop = (id: string) => document.getElementById(id)?.getBoundingClientRect().top
  const previousTop = getTop('para_1')
  const scrolling = speak('3.0.3', '1.0.3')
  await vi.runAllTimersAsync()
  await scrolling
  expect(getTop('para_3')).toBeCloseTo(previousTop ?? NaN, 0)
})

test('in line-by-line mode, a spoken line behind the toolbar scrolls into view', async () => {
  vi.useFakeTimers()
  const { speak } = openText()
  const getTop = () => document.getElementById('para_3')?.getBoundingClientRect().top ?? NaN
  page.scrollTop = getTop() - TOOLBAR_HEIGHT + 12
  const scrolling = speak('3.0.3', '3.0.3')
  await vi.runAllTimersAsync()
  await scrolling
  expect(Math.abs(getTop() - TOOLBAR_HEIGHT)).toBeLessThanOrEqual(1)
})

test('the narration stays paused if the user has paused it while the text was scrolling', async () => {
  vi.useFakeTimers()
  const { store, speak } = openText({ gap: 300 })
  const scrolling = speak('3.0.3', '1.0.3')
  await vi.advanceTimersByTimeAsync(100)
  await store.dispatch('PlaybackStore/pause')
  const actions: string[] = []
  store.subscribeAction({ before: ({ type }) => actions.push(type) })
  await vi.runAllTimersAsync()
  await scrolling
  expect(actions).toEqual([])
})

test('in page-by-page mode, the text does not scroll until the spoken word is below the screen', async () => {
  vi.useFakeTimers()
  const { speak } = openText({ isPageMode: true })
  const firstHidden = Math.floor((innerHeight - 48) / 80) + 1
  await speak(`${firstHidden - 1}.0.3`, `${firstHidden - 2}.11.15`)
  expect(page.scrollTop).toBe(0)
  const scrolling = speak(`${firstHidden + 1}.0.3`, `${firstHidden - 1}.11.15`)
  await vi.runAllTimersAsync()
  await scrolling
  const top = document.getElementById(`para_${firstHidden + 1}`)?.getBoundingClientRect().top ?? NaN
  expect(Math.abs(top - TOOLBAR_HEIGHT)).toBeLessThanOrEqual(1)
})

test.each([
  ['page-by-page', true],
  ['line-by-line', false],
])(
  'in %s mode, the text scrolls to the spoken word after a layout change has moved it off the screen',
  async (_title, isPageMode) => {
    vi.useFakeTimers()
    const { speak } = openText({ isPageMode, areaEnd: '10' })
    const scrolling = speak('30.3.6', '30.0.3')
    await vi.runAllTimersAsync()
    await scrolling
    const top = document.getElementById('para_30')?.getBoundingClientRect().top ?? NaN
    expect(Math.abs(top + 20 - TOOLBAR_HEIGHT)).toBeLessThanOrEqual(1)
  },
)

test.each([
  ['the spoken word is not rendered', '90', 500],
  ['no rendered text is visible', '30', 5000],
])(
  'in page-by-page mode, the text does not scroll back if the user has left the narration (%s)',
  async (_title, paragraph, top) => {
    vi.useFakeTimers()
    const { speak } = openText({ isPageMode: true })
    page.scrollTop = top
    const scrolling = speak(`${paragraph}.3.6`, `${paragraph}.0.3`)
    await vi.runAllTimersAsync()
    await scrolling
    expect(page.scrollTop).toBe(top)
  },
)

test('in page-by-page mode, the text jumps to the spoken paragraph if it is not rendered yet', async () => {
  const { store, speak } = openText({ isPageMode: true })
  const openParameters: unknown[] = []
  store.subscribeAction({
    before: ({ type, payload }) =>
      type === 'OpenParameterStore/buildOpenParameters' && openParameters.push(payload),
  })
  await speak('90.0.3', '3.11.15')
  await speak('90.3.6', '90.0.3')
  expect(openParameters).toEqual([{ paragraphId: 'para_90' }])
})

test('after a click on the play button, the text stays in place for the first spoken word', async () => {
  const { store, speak } = openText()
  store.commit('PublicationStore/setFabButtonPressed', true)
  await speak('1.3.6', '1.0.3')
  expect(page.scrollTop).toBe(0)
  await speak('1.3.6', '1.0.3')
  expect(page.scrollTop).toBe(20)
})
