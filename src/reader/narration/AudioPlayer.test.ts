import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RootStore } from '@/core/readerStore'
import { mountForTest } from '@/layouts/mountForTest'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import AudioPlayer from '@/reader/narration/AudioPlayer.vue'
import { type AudioPlayerEvent, AudioPlayerEvents } from '@/reader/narration/AudioPlayerEvents'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

let book: Awaited<ReturnType<typeof openBookForTest>>
let store: RootStore
let events: AudioPlayerEvent['type'][]
let unmount = () => {}

const getAudioElements = () => [...document.querySelectorAll('audio')]
const getPlayingElements = () => getAudioElements().filter(({ paused }) => !paused)
const getPlayingParaIds = () => getPlayingElements().map(({ dataset }) => dataset.paraId)
const play = (paraId: string) => store.dispatch('PlaybackStore/playParagraph', { paraId })

async function mountPlayer({ isLoaded = true } = {}): Promise<void> {
  const audioPlayerEvent = ({ type }: AudioPlayerEvent) => events.push(type)
  ;({ unmount } = await mountForTest(AudioPlayer, { store, props: { onAudioPlayerEvent: audioPlayerEvent } }))
  if (isLoaded) await expect.poll(() => events).toContain(AudioPlayerEvents.MOUNTED)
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

test('the narration plays all paragraphs to the end, and "continue" then repeats the last one', async () => {
  await mountPlayer()
  const paragraphs = Object.keys(store.getters['PublicationStore/getAudioLinks']())
  const playedParaIds: (string | null)[] = []
  const words = new Set<string | null>()
  store.subscribe(({ type }) => {
    if (type !== 'PlaybackStore/setCurrentTime') return
    const paraId = store.getters['PlaybackStore/getCurrentParaId']
    if (playedParaIds.at(-1) !== paraId) playedParaIds.push(paraId)
    words.add(store.getters['PlaybackStore/getCurrentLocator'])
  })
  await play('para_1')
  expect(store.getters['PlaybackStore/getCurrentTime']).toBe(100)
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused'], { timeout: 15_000 }).toBe(true)
  expect(playedParaIds).toEqual(paragraphs)
  expect(words.size).toBe(12)
  expect(store.getters['PlaybackStore/isDisplayScrubber']).toBe(false)
  expect(events).toEqual([AudioPlayerEvents.MOUNTED])

  words.clear()
  await store.dispatch('PlaybackStore/continue')
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused'], { timeout: 15_000 }).toBe(true)
  const last = paragraphs.at(-1) ?? ''
  expect([...words]).toEqual(store.getters['PublicationStore/getParagraphAlignment'](book.bookId, last)?.[1])
})

test.each(['para_2', 'para_4'])(
  'the narration stops at the last word of a passage that ends in %s',
  async (lastParagraph) => {
    await mountPlayer()
    const [start, endLocator] = [new InTextLocator('para_2', 0), new InTextLocator(lastParagraph, 1)]
    await store.dispatch('PlaybackStore/playFromLocator', {
      locator: new InTextRangeLocator(start, endLocator),
      endLocator,
    })
    await expect.poll(() => store.getters['PlaybackStore/isAudioPaused'], { timeout: 15_000 }).toBe(true)
    expect(getPlayingParaIds()).toEqual([])
    const words = store.getters['PublicationStore/getParagraphAlignment'](book.bookId, lastParagraph)?.[1]
    expect(words?.slice(0, 2)).toContain(store.getters['PlaybackStore/getCurrentLocator'])
  },
)

test('the keys of a headset control the narration only while a book is open', async () => {
  const handlers = new Map<string, MediaSessionActionHandler | null>()
  vi.spyOn(navigator.mediaSession, 'setActionHandler').mockImplementation(
    (key, handler) => void handlers.set(key, handler),
  )
  await mountPlayer()
  await play('para_1')
  handlers.get('pause')?.({ action: 'pause' })
  await expect.poll(getPlayingParaIds).toEqual([])
  unmount()
  expect([...handlers]).toEqual([
    ['pause', null],
    ['play', null],
  ])
})

test('a closed player no longer reacts to requests', async () => {
  await mountPlayer()
  unmount()
  await play('para_1')
  expect(store.getters['PlaybackStore/isUserPlayAudio']).toBe(false)
})

test('only the last of several simultaneous requests to play or pause takes effect', async () => {
  await mountPlayer()
  await Promise.all([play('para_1'), play('para_2'), play('para_4')])
  await expect.poll(getPlayingParaIds).toEqual(['para_4'])
  await Promise.all([play('para_2'), store.dispatch('PlaybackStore/pause')])
  expect(getPlayingParaIds()).toEqual([])
  expect(store.getters['PlaybackStore/isAudioPlaying']).toBe(false)
})

test('a request to play waits until the narration data is loaded', async () => {
  await book.server.call('intercept', { url: 'alignment', hold: true })
  await mountPlayer({ isLoaded: false })
  const request = play('para_2')
  await book.server.call('stopIntercepting')
  await request
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
})

test('after an audio file has failed to load, the narration is paused and can be started again', async () => {
  // This book has other audio files: the browser has cached those of the other tests.
  book = await openBookForTest({ words: 16 })
  store = book.store
  await mountPlayer()
  await book.server.call('intercept', { url: '.m4a', loseResponse: true })
  await play('para_2')
  await expect.poll(() => events).toContain(AudioPlayerEvents.NETWORK_ERROR)
  expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  expect(getPlayingParaIds()).toEqual([])

  await book.server.call('stopIntercepting')
  OnlineStatusMonitor.setOnline()
  await play('para_2')
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
  expect(events.filter((type) => type !== AudioPlayerEvents.MOUNTED)).toHaveLength(1)
})

test('a network error is emitted when word times cannot be loaded', async () => {
  await mountPlayer()
  await book.server.call('setReachable', { isReachable: false })
  const locatorOnThird = new InTextLocator('para_2', 0)
  const start = store.dispatch('PlaybackStore/playOnThirdScreen', { locatorOnThird, bookId: book.bookId })
  await expect(start).rejects.toThrow()
  await expect.poll(() => events).toContain(AudioPlayerEvents.NETWORK_ERROR)
  expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
})

test('the narration is paused when the browser refuses to play, and can then be continued', async () => {
  await mountPlayer()
  const error = new DOMException('Touch the page first', 'NotAllowedError')
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValueOnce(error)
  await play('para_2')
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  expect(events).toEqual([AudioPlayerEvents.MOUNTED])
  await store.dispatch('PlaybackStore/continue')
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
})

test('in the background, the next paragraph starts when the audio file ends', async () => {
  await mountPlayer()
  store.commit('ContextStore/setWebBackgroundMode', true)
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0)
  await play('para_1')
  await expect.poll(getPlayingParaIds).toEqual(['para_1'])
  getPlayingElements()[0]!.dispatchEvent(new Event('ended'))
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
})

test('the narration is paused and continued when the operating system pauses and resumes its audio', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
  const [audio] = getPlayingElements()
  audio!.pause()
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  await audio!.play()
  await expect.poll(() => store.getters['PlaybackStore/isPlaying']).toBe(true)
  expect(getPlayingParaIds()).toEqual(['para_2'])
})

test('when an audio file is damaged, the next paragraph is played', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(() => store.getters['PlaybackStore/isPlaying']).toBe(true)
  expect(getPlayingParaIds()).toEqual(['para_2'])
  const [audio] = getPlayingElements()
  Object.defineProperty(audio, 'error', { value: { code: MediaError.MEDIA_ERR_DECODE } })
  audio!.dispatchEvent(new Event('error'))
  audio!.pause()
  await expect.poll(getPlayingParaIds).toEqual(['para_3'])
})

test('the narration stays paused if a damaged audio file stops in the pause between two paragraphs', async () => {
  await mountPlayer()
  store.commit('BookStore/setPauseMap', { pauseMap: { para_2: { pause: 1 } } })
  await play('para_2')
  const [times] = store.getters['PublicationStore/getParagraphAlignment'](book.bookId, 'para_2')!
  const lastWordEnd = times.at(-1)![1]
  await expect.poll(() => store.getters['PlaybackStore/getCurrentTime']).toBeGreaterThanOrEqual(lastWordEnd)
  const [audio] = getAudioElements().filter(({ dataset }) => dataset.paraId === 'para_2')
  Object.defineProperty(audio, 'error', { value: { code: MediaError.MEDIA_ERR_DECODE } })
  audio!.dispatchEvent(new Event('error'))
  const hasPaused = new Promise((resolve) => audio!.addEventListener('pause', resolve, { once: true }))
  audio!.pause()
  await hasPaused
  await store.dispatch('PlaybackStore/pause')
  // Longer than the pause between the paragraphs.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  expect(getPlayingParaIds()).toEqual([])
})

test('if a network error is reported only after the audio has paused, the narration stays paused', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(() => store.getters['PlaybackStore/isPlaying']).toBe(true)
  const [audio] = getPlayingElements()
  audio!.pause()
  audio!.dispatchEvent(new Event('error'))
  await expect.poll(() => events).toEqual([AudioPlayerEvents.MOUNTED, AudioPlayerEvents.NETWORK_ERROR])
  expect(store.getters['PlaybackStore/isAudioPaused']).toBe(true)
})

test('the narration pauses when another browser tab starts to play', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
  const otherTab = new BroadcastChannel('narration')
  otherTab.postMessage('')
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  otherTab.close()
})

test('the narration is paused when the browser keeps the page for its button "Back"', async () => {
  await mountPlayer()
  await play('para_2')
  await expect.poll(getPlayingParaIds).toEqual(['para_2'])
  window.dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
  await expect.poll(() => store.getters['PlaybackStore/isAudioPaused']).toBe(true)
  expect(getPlayingParaIds()).toEqual([])
})
