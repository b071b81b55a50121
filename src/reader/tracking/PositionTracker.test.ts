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
const credited: string[] = []
const kept: string[] = []

async function show(area: string, { isPlaying = false, readParagraphs = [] as string[] } = {}) {
  document.body.innerHTML = Object.entries(texts)
    .map(([id, text]) => `<p id="${id}" data-words-count="${text.split(' ').length}">${text}</p>`)
    .join('')
  const world = shallowReactive({
    area: deserialize(area) as RangeLocator,
    isPlaying,
    isHidden: false,
    tasks: [] as TrackingTask[],
  })
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        shouldNotTrackProgress: () => false,
        isWebBackground: () => world.isHidden,
        isAppInBackground: () => false,
      },
    },
    PlaybackStore: { getters: { isAudioPlaying: () => world.isPlaying } },
    ProgressStore: {
      getters: {
        getReadingArea: () => world.area,
        isInsideReadingArea: () => (place) =>
          !place.precedes(world.area.startLocator) && place.precedes(world.area.endLocator),
        getCurrentTrackingTask: () => world.tasks[0],
        getReadParagraphRanges: () => ({}),
        isReadParagraph: () => (_type, _id, paraId) => readParagraphs.includes(paraId),
      },
      mutations: {
        setTrackingTask: (_state, { trackingTasks = [] }) => void (world.tasks = trackingTasks),
        removeTrackingTask: () => void (world.tasks = world.tasks.slice(1)),
        setReadingCurrentLocator: () => undefined,
        saveReadParaRange: (_state, { startRangeLocator: start, endRangeLocator: end }) =>
          void kept.push(`${start.serialize()} to ${end.serialize()}`),
      },
      actions: {
        applyParaHighlightIfNeed: async () => undefined,
        highlightColorWordsIfNeed: async () => undefined,
        updateUserActivityTracker: async (_store, { newRange, wordsCount }) =>
          void credited.push(`${newRange.type} ${newRange.range.startLocator.paragraphId}: ${wordsCount}`),
      },
    },
    PublicationStore: {
      getters: { getNextParaId: () => (id) => Object.keys(texts)[Object.keys(texts).indexOf(id) + 1] ?? '' },
    },
  })
  const props = { bookId: 'book', publicationType: 'Book' }
  ;({ unmount } = await mountForTest(PositionTracker, { store, props }))
  return world
}

beforeEach(() => {
  vi.useFakeTimers()
  credited.length = 0
  kept.length = 0
})
afterEach(() => {
  unmount()
  vi.useRealTimers()
})

test('a paragraph counts when its last word is reached', async () => {
  await show('1.0--4.3')
  // "Hello," and "small" hold the walk for 6 and 5 characters.
  await vi.advanceTimersByTimeAsync(5000 + 11 * 60 - 1)
  expect(credited).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(credited).toEqual(['reading 1: 3'])
  await vi.advanceTimersByTimeAsync(4 * 60)
  expect(credited).toEqual(['reading 1: 3', 'reading 3: 2'])
})

test('a walk begins at the first paragraph that is not read, and ends with what is on the screen', async () => {
  await show('1.0--3.4', { readParagraphs: ['para_1'] })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(credited).toEqual([])
})

test('who scrolls or listens leaves a part of the paragraph that is not walked again', async () => {
  const world = await show('1.0--4.3')
  await vi.advanceTimersByTimeAsync(5000 + 6 * 60)
  world.area = deserialize('3.0--4.3') as RangeLocator
  await vi.advanceTimersByTimeAsync(500 + 4 * 60)
  expect(kept).toEqual(['1.0 to 1.6'])
  expect(credited).toEqual(['reading 3: 2'])
  world.isPlaying = true
  world.tasks = [{ type: 'stopPositionTrack' }]
  await vi.advanceTimersByTimeAsync(60_000)
  expect(credited).toHaveLength(1)
})

test('nothing is read while nobody looks', async () => {
  const world = await show('1.0--4.3')
  await vi.advanceTimersByTimeAsync(5000 + 6 * 60)
  world.isHidden = true
  await vi.advanceTimersByTimeAsync(60_000)
  expect(credited).toEqual([])
  world.isHidden = false
  await vi.advanceTimersByTimeAsync(60_000)
  expect(credited[0]).toBe('reading 1: 3')
})
