import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, shallowReactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import AudioTracker from '@/reader/tracking/AudioTracker.vue'

let unmount = () => {}
const heardRanges = new Set<string>()
const saveUserActivity = vi.fn(async () => undefined)
const setReadingArea = vi.fn()

/** Paragraph n has the words "n.0.4" and "n.4.9". */
const getWordTimes = (paraId: string): ParagraphAlignment => {
  const number = paraId.slice('para_'.length)
  return [[], [`${number}.0.4`, `${number}.4.9`]]
}

async function mountTracker() {
  const state = shallowReactive({
    word: null as string | null,
    isPlaying: true,
    request: {},
    isHidden: false,
  })
  const addRange = (_state: unknown, { newRange }: { newRange: { range: { serialize(): string } } }): void =>
    void heardRanges.add(newRange.range.serialize())
  const store = createStoreForTest({
    BookStore: { getters: { getPublicationParaMeta: () => () => ({ words: 2 }) as never } },
    ContextStore: { getters: { isWebBackground: () => state.isHidden, isAppInBackground: () => false } },
    PlaybackStore: {
      getters: {
        getCurrentLocator: () => state.word,
        getCurrentBookId: () => 'book',
        getRequest: () => state.request,
        isPlaying: () => state.isPlaying,
        isUserPlayAudio: () => false,
      },
    },
    ProgressStore: {
      getters: {
        isReadParagraph: () => (_type, _id, paraId) =>
          [...heardRanges].some((range) => `para_${parseInt(range)}` === paraId),
      },
      mutations: {
        setTrackingTask: () => undefined,
        setAudioCurrentLocator: () => undefined,
        saveReadParaRange: () => undefined,
        setReadingAreaLocator: (_state, { readingArea }) => void setReadingArea(readingArea),
        updateUserActivityTracker: addRange,
      },
      actions: {
        applyParaHighlightIfNeed: async () => undefined,
        saveUserActivity,
        updateUserActivityTracker: async (_store, range) => addRange(undefined, range),
      },
    },
    PublicationStore: {
      getters: {
        getParagraphAlignment: () => (_id, paraId) => getWordTimes(paraId),
        isLastAudioLocator: () => (range) => /[.]9$/.test(range?.serialize() ?? ''),
      },
    },
    ReadingSettingsStore: { getters: { getReadingPositionTracking: () => false } },
  })
  ;({ unmount } = await mountForTest(AudioTracker, { store, props: { publicationType: 'Book' } }))
  const speak = async (...words: string[]) => {
    for (const word of words) {
      state.word = word
      await nextTick()
    }
  }
  return { state, speak }
}

beforeEach(() => {
  heardRanges.clear()
  saveUserActivity.mockClear()
  setReadingArea.mockClear()
})
afterEach(() => unmount())

test('when the narration continues with the next paragraph, the previous one counts as heard to its end', async () => {
  const { state, speak } = await mountTracker()
  await speak('3.4.9', '4.0.4', '5.0.4', '5.4.9', '6.0.4')
  await expect.poll(() => [...heardRanges]).toEqual(['3.4.9', '4.0.9', '5.0.9'])
  state.request = {}
  await speak('20.0.4')
  unmount()
  expect(heardRanges.size).toBe(3)
})

test('a paragraph with a single word counts as heard if the narration starts with it', async () => {
  const { state, speak } = await mountTracker()
  state.isPlaying = false
  await speak('3.0.9')
  state.isPlaying = true
  await nextTick()
  await speak('4.0.4')
  await expect.poll(() => [...heardRanges]).toEqual(['3.0.9'])
})

test('a paragraph counts as heard only when its last word is heard, not when the narration pauses', async () => {
  const { state, speak } = await mountTracker()
  await speak('7.0.4')
  state.isPlaying = false
  await nextTick()
  Object.assign(state, { isPlaying: true, request: {} })
  await speak('7.4.9')
  expect([...heardRanges]).toEqual([])
  unmount()
  expect([...heardRanges]).toEqual(['7.4.9'])
})

test('paragraphs that were narrated in the background count as heard, unless they were already read', async () => {
  const { state, speak } = await mountTracker()
  heardRanges.add('11.0.9')
  await speak('10.0.4')
  state.isHidden = true
  await nextTick()
  state.request = {}
  state.isPlaying = false
  state.word = '13.0.4'
  state.isHidden = false
  await nextTick()
  expect([...heardRanges]).toEqual(['11.0.9', '10.0.9', '12.0.9'])
  expect(saveUserActivity).toHaveBeenCalled()
})

test('the reading area follows the narration only in the background', async () => {
  const { state, speak } = await mountTracker()
  await speak('10.0.4', '11.0.4')
  expect(setReadingArea).not.toHaveBeenCalled()
  state.isHidden = true
  await speak('11.4.9', '12.0.4', '12.4.9', '13.0.4')
  expect(setReadingArea.mock.calls).toEqual([['12.0.4'], ['13.0.4']])
})
