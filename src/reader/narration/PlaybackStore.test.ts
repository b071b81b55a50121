import { beforeEach, expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import type { ContentRequest } from '@/reader/publication/ContentRequest'
import { InTextLocator } from '@/reader/text/LocatorModel'

const narratedParaIds = ['para_1', 'para_2', 'para_3', 'para_5']
let loadedParaIds: Set<string>
let requests: ContentRequest[]
let respond: () => Promise<void>
let store: RootStore
let getters: RootStore['getters']

beforeEach(() => {
  loadedParaIds = new Set()
  requests = []
  respond = async () => undefined
  store = createStoreForTest({
    PlaybackStore,
    PublicationStore: {
      getters: {
        getParagraphAlignment: () => (_id: string, paraId: string) =>
          loadedParaIds.has(paraId) ? [[[200, 500]], ['1.0.3']] : undefined,
        getNextVoicedParaId: () => (_id: string, paraId: string) =>
          narratedParaIds.find((id) => id > paraId) ?? null,
        getStartParaTime: () => (_id: string, paraId: string) =>
          loadedParaIds.has(paraId) ? 200 : undefined,
        getTimeByLocator: () => () => 200,
        isElementVoiced: () => (_id: string, paraId: string) => narratedParaIds.includes(paraId),
        getLocatorByTime: () => (_id: string, paraId: string, ms: number) => `${paraId} at ${ms}`,
      },
      actions: {
        async getBookAlignmentByContentRequest(_store: unknown, request: ContentRequest) {
          requests.push(request)
          await respond()
          loadedParaIds.add(request.paraId)
        },
      },
    },
  })
  ;({ getters } = store)
  store.commit('PlaybackStore/setCurrentBookId', 'book')
})

test('the current time is reset when another paragraph becomes the current one', () => {
  store.commit('PlaybackStore/setCurrentParaId', 'para_1')
  store.commit('PlaybackStore/setCurrentTime', 700)
  store.commit('PlaybackStore/setCurrentParaId', 'para_1')
  expect(getters['PlaybackStore/getCurrentLocator']).toBe('para_1 at 700')
  store.commit('PlaybackStore/setCurrentParaId', 'para_2')
  expect(getters['PlaybackStore/getCurrentLocator']).toBe('para_2 at 0')
})

test('word times are only requested when some are missing', async () => {
  const preload = (paraId: string, preloadCount?: number) =>
    store.dispatch('PlaybackStore/preloadAlignment', { bookId: 'book', paraId, preloadCount })
  loadedParaIds.add('para_5').add('para_3')
  await preload('para_5', 3)
  await preload('para_3')
  await preload('para_3', 2)
  expect(requests).toEqual([])
  await preload('para_2', 3)
  expect(requests).toEqual([{ bookId: 'book', paraId: 'para_2', directionRange: { from: -4, to: 2 } }])
})

test('playParagraph changes nothing when the word times cannot be loaded', async () => {
  respond = () => Promise.reject(new Error('Network Error'))
  await expect(store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2' })).rejects.toThrow()
  expect(getters['PlaybackStore/getCurrentParaId']).toBeNull()
  expect(getters['PlaybackStore/isAudioPlaying']).toBe(false)
  expect(getters['PlaybackStore/isPreloading']).toBe(false)
})

test('the action pause cancels a playParagraph action that is still loading word times', async () => {
  const start = store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2', time: 0 })
  await store.dispatch('PlaybackStore/pause')
  await start
  expect(getters['PlaybackStore/isAudioPaused']).toBe(true)
  await store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2', time: 0 })
  expect(getters['PlaybackStore/getCurrentLocator']).toBe('para_2 at 200')
})

test('the action pause cancels a playOnThirdScreen action that is still loading word times', async () => {
  const locatorOnThird = new InTextLocator(2, 10)
  const start = store.dispatch('PlaybackStore/playOnThirdScreen', { locatorOnThird, bookId: 'book' })
  await store.dispatch('PlaybackStore/pause')
  await start
  expect(getters['PlaybackStore/isAudioPaused']).toBe(true)
})

test('playOnThirdScreen plays the next narrated paragraph when the requested one is not narrated', async () => {
  const locatorOnThird = new InTextLocator(4, 10)
  await store.dispatch('PlaybackStore/playOnThirdScreen', { locatorOnThird, bookId: 'book' })
  expect(getters['PlaybackStore/getCurrentParaId']).toBe('para_5')
  expect(getters['PlaybackStore/isAudioPlaying']).toBe(true)
})

test('a postponed paragraph is played only once', async () => {
  const payloads: unknown[] = []
  store.subscribeAction({
    before: ({ type, payload }) => type === 'PlaybackStore/playParagraph' && payloads.push(payload),
  })
  store.commit('PlaybackStore/setPlayParaIdOnStable', { paraId: 'para_3' })
  await store.dispatch('PlaybackStore/playPostponedParagraph')
  await store.dispatch('PlaybackStore/playPostponedParagraph')
  expect(payloads).toEqual([{ paraId: 'para_3' }])
})
