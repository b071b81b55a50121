import { beforeEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import AnnotationAudio from '@/reader/narration/AnnotationAudio.vue'
import AudioPlayer from '@/reader/narration/AudioPlayer.vue'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { scheduleSpeechEnd } from '@/reader/narration/scheduleSpeechEnd'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

vi.mock('@/reader/narration/scheduleSpeechEnd', { spy: true })

let book: Awaited<ReturnType<typeof openBookForTest>>
let store: RootStore
let errors: unknown[]

/** Returns the paragraph ids of the narration that is playing, and "annotation" if `AnnotationAudio` is playing. */
const listPlayingAudio = () =>
  [...document.querySelectorAll('audio')]
    .filter(({ paused }) => !paused)
    .map(({ dataset }) => dataset.paraId ?? 'annotation')
const createRange = (paragraph: number, start: number, end: number, lastParagraph = paragraph) =>
  new InTextRangeLocator(new InTextLocator(paragraph, start), new InTextLocator(lastParagraph, end))
const getPlayingAnnId = () => store.getters['AnnotationsStore/getPlayingAnnId']()

beforeEach(async () => {
  errors = []
  book = await openBookForTest({ words: 80, chapters: 4 })
  store = book.store
  const annotationAudioProps = {
    publicationId: book.bookId,
    onAnnotationAudioEvent: ({ data }: { data: { error: unknown } }) => errors.push(data.error),
  }
  await mountForTest({ render: () => [h(AudioPlayer), h(AnnotationAudio, annotationAudioProps)] }, { store })
})

test('the audio of an annotation stops after the last word of the annotation', async () => {
  const getAnnotationAudio = () => document.querySelector<HTMLAudioElement>('audio:not([data-para-id])')!
  await store.dispatch('AnnotationsStore/playAnnotation', {
    locator: createRange(2, 8, 20),
    playingAnnId: 'a',
  })
  await expect.poll(listPlayingAudio).toEqual(['annotation'])
  const [times = []] = store.getters['PublicationStore/getParagraphAlignment'](book.bookId, 'para_2') ?? []
  await expect.poll(getPlayingAnnId).toBe('')
  expect(listPlayingAudio()).toEqual([])
  expect(getAnnotationAudio().currentTime * 1000).toBeGreaterThan(times[4]?.[0] ?? NaN)
  expect(getAnnotationAudio().ended).toBe(false)
  expect(errors).toEqual([])
})

test('the audio of an annotation over two paragraphs stops after the last word of the first one', async () => {
  const locator = createRange(2, 8, 1, 3)
  await store.dispatch('AnnotationsStore/playAnnotation', { locator, playingAnnId: 'a' })
  await expect.poll(listPlayingAudio).toEqual(['annotation'])
  const [times = []] = store.getters['PublicationStore/getParagraphAlignment'](book.bookId, 'para_2') ?? []
  const endOfLastWord = times.at(-1)?.[1]
  await expect
    .poll(() => scheduleSpeechEnd)
    .toHaveBeenLastCalledWith(expect.objectContaining({ end: endOfLastWord }))
})

test('playing an annotation stops the narration, and playing the narration stops the annotation', async () => {
  await store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2' })
  await expect.poll(listPlayingAudio).toEqual(['para_2'])
  await store.dispatch('AnnotationsStore/playAnnotation', {
    locator: createRange(2, 8, 1, 3),
    playingAnnId: 'a',
  })
  await expect.poll(listPlayingAudio).toEqual(['annotation'])
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
  await store.dispatch('PlaybackStore/playParagraph', { paraId: 'para_2' })
  await expect.poll(listPlayingAudio).toEqual(['para_2'])
  expect(getPlayingAnnId()).toBe('')
  expect(errors).toEqual([])
})

test('words are played from the narration when the text-to-speech limit of the server is exceeded', async () => {
  const context = store.getters['ContextStore/contextGetter']
  store.commit('ContextStore/setContext', { ...context, parameters: BuiltInConfiguration })
  const messages: unknown[] = []
  store.subscribeAction({
    before: ({ type, payload }) => {
      if (type === 'ManagePopupStore/openToaster') messages.push(payload)
    },
  })
  await book.server.call('intercept', {
    url: 'createTtsAudio',
    response: { body: { limitExceeded: true } },
  })
  await store.dispatch('PlaybackStore/playTts', { text: 'one', lang: 'en', locator: createRange(2, 0, 60) })
  await expect.poll(listPlayingAudio).toEqual(['annotation'])
  expect(messages).toHaveLength(1)
})

test('an audio file that has failed to load is loaded again by the next request to play', async () => {
  const getAudioLinks = () => Object.entries(store.getters['PublicationStore/getAudioLinks']())
  await expect.poll(getAudioLinks).not.toHaveLength(0)
  // The other tests do not load the last file, so the browser has not cached it.
  const [paraId = '', fileName = ''] = getAudioLinks().at(-1)!
  const locator = createRange(Number(paraId.slice(5)), 0, 60)
  await book.server.call('intercept', { url: fileName, response: { status: 400 } })
  await store.dispatch('PlaybackStore/playHighlight', { locator })
  await expect.poll(() => errors).toHaveLength(1)
  await book.server.call('stopIntercepting')
  await store.dispatch('PlaybackStore/playHighlight', { locator })
  await expect.poll(listPlayingAudio).toEqual(['annotation'])
})
