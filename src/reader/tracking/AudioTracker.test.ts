import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, shallowReactive } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import AudioTracker from '@/reader/tracking/AudioTracker.vue'

let unmount = () => {}
const credited = new Set<string>()
const save = vi.fn(async () => undefined)
const setPlace = vi.fn()

/** Each paragraph has the words "n.0.4" and "n.4.9". */
const alignment = (paraId: string): ParagraphAlignment => {
  const number = paraId.slice('para_'.length)
  return [[], [`${number}.0.4`, `${number}.4.9`]]
}

async function listen() {
  const world = shallowReactive({
    word: null as string | null,
    isPlaying: true,
    request: {},
    isHidden: false,
  })
  const add = (_state: unknown, { newRange }: { newRange: { range: { serialize(): string } } }): void =>
    void credited.add(newRange.range.serialize())
  const store = createStoreForTest({
    BookStore: { getters: { getPublicationParaMeta: () => () => ({ words: 2 }) as never } },
    ContextStore: { getters: { isWebBackground: () => world.isHidden, isAppInBackground: () => false } },
    PlaybackStore: {
      getters: {
        getCurrentLocator: () => world.word,
        getCurrentBookId: () => 'book',
        getRequest: () => world.request,
        isPlaying: () => world.isPlaying,
        isUserPlayAudio: () => false,
      },
    },
    ProgressStore: {
      getters: {
        isReadParagraph: () => (_type, _id, paraId) =>
          [...credited].some((range) => `para_${parseInt(range)}` === paraId),
      },
      mutations: {
        setTrackingTask: () => undefined,
        setAudioCurrentLocator: () => undefined,
        saveReadParaRange: () => undefined,
        setReadingAreaLocator: (_state, { readingArea }) => void setPlace(readingArea),
        updateUserActivityTracker: add,
      },
      actions: {
        applyParaHighlightIfNeed: async () => undefined,
        saveUserActivity: save,
        updateUserActivityTracker: async (_store, range) => add(undefined, range),
      },
    },
    PublicationStore: {
      getters: {
        getParagraphAlignment: () => (_id, paraId) => alignment(paraId),
        isLastAudioLocator: () => (range) => /[.]9$/.test(range?.serialize() ?? ''),
      },
    },
    ReadingSettingsStore: { getters: { getReadingPositionTracking: () => false } },
  })
  ;({ unmount } = await mountForTest(AudioTracker, { store, props: { publicationType: 'Book' } }))
  const hear = async (...words: string[]) => {
    for (const word of words) {
      world.word = word
      await nextTick()
    }
  }
  return { world, hear }
}

beforeEach(() => {
  credited.clear()
  save.mockClear()
  setPlace.mockClear()
})
afterEach(() => unmount())

test('narration that goes on by itself was heard to the end, whichever word was seen last', async () => {
  const { world, hear } = await listen()
  await hear('3.4.9', '4.0.4', '5.0.4', '5.4.9', '6.0.4')
  await expect.poll(() => [...credited]).toEqual(['3.4.9', '4.0.9', '5.0.9'])
  world.request = {}
  await hear('20.0.4')
  unmount()
  expect(credited.size).toBe(3)
})

test('the first word counts that is heard after a press, also when it is the only one', async () => {
  const { world, hear } = await listen()
  world.isPlaying = false
  await hear('3.0.9')
  world.isPlaying = true
  await nextTick()
  await hear('4.0.4')
  await expect.poll(() => [...credited]).toEqual(['3.0.9'])
})

test('a pause within a paragraph counts nothing, and hearing its end counts it once', async () => {
  const { world, hear } = await listen()
  await hear('7.0.4')
  world.isPlaying = false
  await nextTick()
  Object.assign(world, { isPlaying: true, request: {} })
  await hear('7.4.9')
  expect([...credited]).toEqual([])
  unmount()
  expect([...credited]).toEqual(['7.4.9'])
})

test('what was spoken while nobody looked counts, but for what is read already', async () => {
  const { world, hear } = await listen()
  credited.add('11.0.9')
  await hear('10.0.4')
  world.isHidden = true
  await nextTick()
  world.request = {}
  world.isPlaying = false
  world.word = '13.0.4'
  world.isHidden = false
  await nextTick()
  expect([...credited]).toEqual(['11.0.9', '10.0.9', '12.0.9'])
  expect(save).toHaveBeenCalled()
})

test('the place goes on with the voice only while nobody looks at the text', async () => {
  const { world, hear } = await listen()
  await hear('10.0.4', '11.0.4')
  expect(setPlace).not.toHaveBeenCalled()
  world.isHidden = true
  await hear('11.4.9', '12.0.4', '12.4.9', '13.0.4')
  expect(setPlace.mock.calls).toEqual([['12.0.4'], ['13.0.4']])
})
