import { beforeEach, expect, test } from 'vitest'
import { h } from 'vue'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { RunningStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import AnnotationAudio from '@/reader/narration/AnnotationAudio.vue'
import AudioPlayer from '@/reader/narration/AudioPlayer.vue'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

let book: Awaited<ReturnType<typeof openBookForTest>>
let store: RunningStore
let errors: unknown[]

const getVoices = () =>
  [...document.querySelectorAll('audio')]
    .filter(({ paused }) => !paused)
    .map(({ dataset }) => dataset.paraId ?? 'note')
const range = (paragraph: number, start: number, end: number, last = paragraph) =>
  new InTextRangeLocator(new InTextLocator(paragraph, start), new InTextLocator(last, end))
const getPlaying = () => store.getters['AnnotationsStore/getPlayingAnnId']()

beforeEach(async () => {
  errors = []
  book = await openBookForTest({ words: 80, chapters: 4 })
  store = book.store
  const note = {
    publicationId: book.bookId,
    onAnnotationAudioEvent: ({ data }: { data: { error: unknown } }) => errors.push(data.error),
  }
  await mountForTest({ render: () => [h(AudioPlayer), h(AnnotationAudio, note)] }, { store })
})

test('a note is heard from its first word to its last, alone, also where it reaches into the next paragraph', async () => {
  const note = () => document.querySelector<HTMLAudioElement>('audio:not([data-para-id])')!
  await store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2' })
  await expect.poll(getVoices).toEqual(['para_2'])
  await store.dispatch('AnnotationsStore/playAnnotation', { locator: range(2, 8, 20), playingAnnId: 'a' })
  await expect.poll(getVoices).toEqual(['note'])
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
  const [times = []] = store.getters['PublicationStore/getParagraphAlignment'](book.bookId, 'para_2') ?? []
  await expect.poll(getPlaying).toBe('')
  expect(getVoices()).toEqual([])
  expect(note().currentTime * 1000).toBeGreaterThan(times[4]?.[0] ?? NaN)
  expect(note().ended).toBe(false)

  await store.dispatch('AnnotationsStore/playAnnotation', { locator: range(2, 8, 1, 3), playingAnnId: 'b' })
  await expect.poll(getVoices).toEqual(['note'])
  await store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2' })
  await expect.poll(getVoices).toEqual(['para_2'])
  expect(getPlaying()).toBe('')
  expect(errors).toEqual([])
})

test('words that the server does not speak are read by the narrator, and an outage is told, not remembered', async () => {
  const context = store.getters['ContextStore/contextGetter']
  store.commit('ContextStore/setContext', { ...context, parameters: BuiltInConfiguration })
  const messages: unknown[] = []
  store.subscribeAction({
    before: ({ type, payload }) => {
      if (type === 'ManagePopupStore/openToaster') messages.push(payload)
    },
  })
  const speak = () =>
    store.dispatch('PlaybackStore/playTts', { text: 'one', lang: 'en', locator: range(2, 0, 60) })
  await book.server.call('interfere', {
    address: 'createTtsAudio',
    answer: { body: { limitExceeded: true } },
  })
  await speak()
  await expect.poll(getVoices).toEqual(['note'])
  expect(messages).toHaveLength(1)
  await expect.poll(getVoices).toEqual([])

  const [paraId = '', fileName = ''] = Object.entries(store.getters['PublicationStore/getAudioLinks']()).at(
    -1,
  )!
  const locator = range(Number(paraId.slice(5)), 0, 60)
  await book.server.call('interfere', { address: fileName, answer: { status: 400 } })
  await store.dispatch('PlaybackStore/playHighlight', { locator })
  await expect.poll(() => errors).toHaveLength(1)
  await book.server.call('takeBack', {})
  await store.dispatch('PlaybackStore/playHighlight', { locator })
  await expect.poll(getVoices).toEqual(['note'])
})
