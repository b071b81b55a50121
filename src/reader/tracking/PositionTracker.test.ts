import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shallowReactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'
import PositionTracker from '@/reader/tracking/PositionTracker.vue'
import type { TrackingTask } from '@/reader/tracking/TrackingTask'

const texts: Record<string, string> = {
  para_1: 'Hello, small world.',
  para_2: '',
  para_3: 'Once more',
  para_4: 'End',
}

let unmount = () => {}
const readParagraphLog: string[] = []
const savedRanges: string[] = []

async function mountTracker(area: string, { isPlaying = false, readParagraphs = [] as string[] } = {}) {
  document.body.innerHTML = Object.entries(texts)
    .map(([id, text]) => `<p id="${id}" data-words-count="${text.split(' ').length}">${text}</p>`)
    .join('')
  const state = shallowReactive({
    area: deserialize(area) as RangeLocator,
    isPlaying,
    isHidden: false,
    tasks: [] as TrackingTask[],
  })
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        shouldNotTrackProgress: () => false,
        isWebBackground: () => state.isHidden,
        isAppInBackground: () => false,
      },
    },
    PlaybackStore: { getters: { isAudioPlaying: () => state.isPlaying } },
    ProgressStore: {
      getters: {
        getReadingArea: () => state.area,
        isInsideReadingArea: () => (position) =>
          !position.precedes(state.area.startLocator) && position.precedes(state.area.endLocator),
        getCurrentTrackingTask: () => state.tasks[0],
        getReadParagraphRanges: () => ({}),
        isReadParagraph: () => (_type, _id, paraId) => readParagraphs.includes(paraId),
      },
      mutations: {
        setTrackingTask: (_state, { trackingTasks = [] }) => void (state.tasks = trackingTasks),
        removeTrackingTask: () => void (state.tasks = state.tasks.slice(1)),
        setReadingCurrentLocator: () => undefined,
        saveReadParaRange: (_state, { startRangeLocator: start, endRangeLocator: end }) =>
          void savedRanges.push(`${start.serialize()} to ${end.serialize()}`),
      },
      actions: {
        applyParaHighlightIfNeed: async () => undefined,
        highlightColorWordsIfNeed: async () => undefined,
        updateUserActivityTracker: async (_store, { newRange, wordsCount }) =>
          void readParagraphLog.push(`${newRange.type} ${newRange.range.serialize()}: ${wordsCount}`),
      },
    },
    PublicationStore: {
      getters: { getNextParaId: () => (id) => Object.keys(texts)[Object.keys(texts).indexOf(id) + 1] ?? '' },
    },
  })
  const props = { bookId: 'book', publicationType: 'Book' }
  ;({ unmount } = await mountForTest(PositionTracker, { store, props }))
  return state
}

beforeEach(() => {
  vi.useFakeTimers()
  readParagraphLog.length = 0
  savedRanges.length = 0
})
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

test('a paragraph counts as read when its last word is reached', async () => {
  await mountTracker('1.0--4.3')
  // "Hello," and "small" have 11 characters, and each character takes 60 ms.
  await vi.advanceTimersByTimeAsync(5000 + 11 * 60 - 1)
  expect(readParagraphLog).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(readParagraphLog).toEqual(['reading 1.0.11: 3'])
  await vi.advanceTimersByTimeAsync(4 * 60)
  expect(readParagraphLog).toEqual(['reading 1.0.11: 3', 'reading 3.0.4: 2'])
})

test('tracking begins at the first unread paragraph and ends with the visible text', async () => {
  await mountTracker('1.0--3.4', { readParagraphs: ['para_1'] })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readParagraphLog).toEqual([])
})

test('after scrolling, tracking continues in the visible text until the narration starts', async () => {
  const state = await mountTracker('1.0--4.3')
  await vi.advanceTimersByTimeAsync(5000 + 6 * 60)
  state.area = deserialize('3.0--4.3') as RangeLocator
  await vi.advanceTimersByTimeAsync(500 + 4 * 60)
  expect(savedRanges).toEqual(['1.0 to 1.6'])
  expect(readParagraphLog).toEqual(['reading 3.0.4: 2'])
  state.isPlaying = true
  state.tasks = [{ type: 'stopPositionTrack' }]
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readParagraphLog).toHaveLength(1)
})

test('tracking does not begin if the user has clicked play, even if the audio is still loading', async () => {
  const state = await mountTracker('1.0--4.3')
  await vi.advanceTimersByTimeAsync(4000)
  state.isPlaying = true
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readParagraphLog).toEqual([])
})

test('tracking ends when the book is closed', async () => {
  await mountTracker('1.0--4.3')
  await vi.advanceTimersByTimeAsync(5000 + 6 * 60)
  unmount()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readParagraphLog).toEqual([])
})

test('tracking stops while the page is hidden', async () => {
  const state = await mountTracker('1.0--4.3')
  await vi.advanceTimersByTimeAsync(5000 + 6 * 60)
  state.isHidden = true
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readParagraphLog).toEqual([])
  state.isHidden = false
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readParagraphLog[0]).toMatch('reading 1.')
})
