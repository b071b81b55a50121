import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RunningStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import AudioPlayer from '@/reader/narration/AudioPlayer.vue'
import { type AudioPlayerEvent, AudioPlayerEvents } from '@/reader/narration/AudioPlayerEvents'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

let book: Awaited<ReturnType<typeof openBookForTest>>
let store: RunningStore
let events: AudioPlayerEvent['type'][]
let unmount = () => {}

const getSounds = () => [...document.querySelectorAll('audio')]
const getVoices = () => getSounds().filter(({ paused }) => !paused)
const getVoice = () => getVoices().map(({ dataset }) => dataset.paraId)
const play = (paraId: string) => store.dispatch('PlaybackStore/playParagraph', { paraId })

async function mountPlayer({ isReady = true } = {}): Promise<void> {
  const audioPlayerEvent = ({ type }: AudioPlayerEvent) => events.push(type)
  ;({ unmount } = await mountForTest(AudioPlayer, { store, props: { onAudioPlayerEvent: audioPlayerEvent } }))
  if (isReady) await expect.poll(() => events).toContain(AudioPlayerEvents.MOUNTED)
}

beforeEach(async () => {
  events = []
  book = await openBookForTest()
  store = book.store
})
afterEach(() => {
  unmount()
  vi.restoreAllMocks()
})

test('speaks from the first word, and on from paragraph to paragraph to the end', async () => {
  await mountPlayer()
  const paragraphs = Object.keys(store.getters['PublicationStore/getAudioLinks']())
  const spoken: (string | null)[] = []
  const words = new Set<string | null>()
  store.subscribe(({ type }) => {
    if (type !== 'PlaybackStore/setCurrentTime') return
    const paraId = store.getters['PlaybackStore/getCurrentParaId']
    if (spoken.at(-1) !== paraId) spoken.push(paraId)
    words.add(store.getters['PlaybackStore/getCurrentLocator'])
  })
  await play('para_1')
  expect(store.getters['PlaybackStore/getCurrentTime']).toBe(100)
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused'], { timeout: 15_000 }).toBe(true)
  expect(spoken).toEqual(paragraphs)
  expect(words.size).toBe(12)
  expect(store.getters['PlaybackStore/isDisplayScrubber']).toBe(false)
  expect(events).toEqual([AudioPlayerEvents.MOUNTED])

  words.clear()
  await store.dispatch('PlaybackStore/continue')
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused'], { timeout: 15_000 }).toBe(true)
  const last = paragraphs.at(-1) ?? ''
  expect([...words]).toEqual(store.getters['PublicationStore/getParagraphAlignment'](book.bookId, last)?.[1])
})

test.each(['para_2', 'para_4'])('a passage ends with its last word, in %s', async (lastParagraph) => {
  await mountPlayer()
  const [start, endLocator] = [new InTextLocator('para_2', 0), new InTextLocator(lastParagraph, 1)]
  await store.dispatch('PlaybackStore/playFromLocator', {
    locator: new InTextRangeLocator(start, endLocator),
    endLocator,
  })
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused'], { timeout: 15_000 }).toBe(true)
  expect(getVoice()).toEqual([])
  const words = store.getters['PublicationStore/getParagraphAlignment'](book.bookId, lastParagraph)?.[1]
  expect(words?.slice(0, 2)).toContain(store.getters['PlaybackStore/getCurrentLocator'])
})

test('the keys of a headset speak to the open book alone', async () => {
  const handlers = new Map<string, MediaSessionActionHandler | null>()
  vi.spyOn(navigator.mediaSession, 'setActionHandler').mockImplementation(
    (key, handler) => void handlers.set(key, handler),
  )
  await mountPlayer()
  await play('para_1')
  handlers.get('pause')?.({ action: 'pause' })
  await expect.poll(getVoice).toEqual([])
  unmount()
  expect([...handlers]).toEqual([
    ['pause', null],
    ['play', null],
  ])
})

test('starting twice gives one voice, that of the newest press', async () => {
  await mountPlayer()
  await Promise.all([play('para_1'), play('para_2'), play('para_4')])
  await expect.poll(getVoice).toEqual(['para_4'])
  await Promise.all([play('para_2'), store.dispatch('PlaybackStore/pause')])
  expect(getVoice()).toEqual([])
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
})

test('a request made while the narration is still being read is heard as soon as it is there', async () => {
  await book.server.call('interfere', { address: 'alignment', hold: true })
  await mountPlayer({ isReady: false })
  const asked = play('para_2')
  await book.server.call('takeBack', {})
  await asked
  await expect.poll(getVoice).toEqual(['para_2'])
})

test('a sound that cannot be fetched pauses the narration and says so; the next press plays it', async () => {
  // The browser keeps the sounds of the book that the other tests hear.
  book = await openBookForTest({ words: 16 })
  store = book.store
  await mountPlayer()
  await book.server.call('interfere', { address: '.m4a', lose: true })
  await play('para_2')
  await expect.poll(() => events).toContain(AudioPlayerEvents.NETWORK_ERROR)
  expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  expect(getVoice()).toEqual([])

  await book.server.call('takeBack', {})
  OnlineStatusMonitor.setOnline()
  await play('para_2')
  await expect.poll(getVoice).toEqual(['para_2'])
  expect(events.filter((type) => type !== AudioPlayerEvents.MOUNTED)).toHaveLength(1)
})

test('a start whose word times cannot be fetched says so', async () => {
  await mountPlayer()
  await book.server.call('setReachable', { isReachable: false })
  const locatorOnThird = new InTextLocator('para_2', 0)
  const start = store.dispatch('PlaybackStore/playOnThirdScreen', { locatorOnThird, bookId: book.bookId })
  await expect(start).rejects.toThrow()
  await expect.poll(() => events).toContain(AudioPlayerEvents.NETWORK_ERROR)
  expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
})

test('a browser that refuses to play leaves the narration paused, and one press plays it', async () => {
  await mountPlayer()
  const refusal = new DOMException('Touch the page first', 'NotAllowedError')
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValueOnce(refusal)
  await play('para_2')
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  expect(events).toEqual([AudioPlayerEvents.MOUNTED])
  await store.dispatch('PlaybackStore/continue')
  await expect.poll(getVoice).toEqual(['para_2'])
})

test('in the background the files themselves lead from paragraph to paragraph', async () => {
  await mountPlayer()
  store.commit('ContextStore/setWebBackgroundMode', true)
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0)
  await play('para_1')
  await expect.poll(getVoice).toEqual(['para_1'])
  getVoices()[0]!.dispatchEvent(new Event('ended'))
  await expect.poll(getVoice).toEqual(['para_2'])
})

test('a sound that a phone call takes away counts as paused, and goes on when the call gives it back', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(getVoice).toEqual(['para_2'])
  const [sound] = getVoices()
  sound!.pause()
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  await sound!.play()
  await expect.poll(() => store.getters['PlaybackStore/isPlaying']).toBe(true)
  expect(getVoice()).toEqual(['para_2'])
})

test('a damaged sound breaks off alone: the next paragraph is read', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(() => store.getters['PlaybackStore/isPlaying']).toBe(true)
  expect(getVoice()).toEqual(['para_2'])
  const [sound] = getVoices()
  Object.defineProperty(sound, 'error', { value: { code: MediaError.MEDIA_ERR_DECODE } })
  sound!.dispatchEvent(new Event('error'))
  sound!.pause()
  await expect.poll(getVoice).toEqual(['para_3'])
})

test('a voice that starts in another tab silences this one', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(getVoice).toEqual(['para_2'])
  const otherTab = new BroadcastChannel('narration')
  otherTab.postMessage('')
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  otherTab.close()
})
