import type { Page } from 'playwright-core'
import type { RootStore } from '@/core/readerStore'
import { getStore } from '../../journeys/support/getStore'

type Speed = 'lowest' | 'normal' | 'highest'

export interface ReadingMeasures {
  /** Plays the narration. Returns for each word how late it was highlighted, in ms. */
  measureHighlightDelays: (speed: Speed, count: number) => Promise<number[]>
  /** Returns the silence between paragraphs in ms, without the pause that the narrator makes there. */
  measureSilences: (speed: Speed, count: number) => Promise<number[]>
  /** Returns the largest number of audio files that were in memory at the same time. */
  getMaxAudioFiles: () => number
  /** Scrolls 300 paragraphs down and up. Returns the longest task in ms, or 0 if none took more than 50 ms. */
  measureScrolling: () => Promise<number>
  /** Waits until the text of the book is stable, and the player has this book. */
  waitForNarration: (bookId: string) => Promise<void>
}

declare global {
  interface Window {
    reading: ReadingMeasures
  }
}

/** Runs in the page, so it can't use variables or imports of this file. */
function defineReadingMeasures(store: RootStore): void {
  const { getters } = store

  const waitForFrame = (): Promise<number> => new Promise((resolve) => requestAnimationFrame(resolve))
  const getBookId = (): string => getters['OpenParameterStore/getPublicationId'] ?? ''
  const listNarratedParagraphs = (): string[] => Object.keys(getters['PublicationStore/getAudioLinks']())
  const getWordTimes = (paraId: string) =>
    getters['PublicationStore/getParagraphAlignment'](getBookId(), paraId)
  const findPlayingAudio = () => [...document.querySelectorAll('audio')].find(({ paused }) => !paused)

  async function setSpeed(speed: Speed): Promise<void> {
    const settings = getters['ReadingSettingsStore/getReadingSettingsView']
    const speeds = {
      lowest: settings.minAudioSpeed,
      normal: settings.defaultAudioSpeed,
      highest: settings.maxAudioSpeed,
    }
    const audioSpeed = speeds[speed] ?? NaN
    await store.dispatch('PlaybackStore/pause')
    await store.dispatch('ReadingSettingsStore/setAudioSpeed', { bookId: getBookId(), audioSpeed })
  }

  async function measureHighlightDelays(speed: Speed, count: number): Promise<number[]> {
    await setSpeed(speed)
    const delays: number[] = []
    let lastWord = ''
    const observer = new MutationObserver(() => {
      const word = getters['PlaybackStore/getCurrentLocator']
      const audio = findPlayingAudio()
      if (!word || !audio || word === lastWord) return
      lastWord = word
      const [times = [], words = []] = getWordTimes(audio.dataset.paraId ?? '') ?? []
      // A word is highlighted as soon as the previous word ends. The first word of a paragraph has no previous one.
      const dueTime = times[words.indexOf(word) - 1]?.[1]
      if (dueTime !== undefined) delays.push((audio.currentTime * 1000 - dueTime) / audio.playbackRate)
    })
    observer.observe(document.body, { subtree: true, attributeFilter: ['style'] })
    await store.dispatch('PlaybackStore/playParagraph', { paraId: listNarratedParagraphs()[2] ?? '' })
    while (delays.length < count) await waitForFrame()
    observer.disconnect()
    await store.dispatch('PlaybackStore/pause')
    return delays
  }

  /**
   * Returns the value of `performance.now()` at which the audio reaches `time`. It is calculated as soon as the audio
   * has passed `minTime`, because `currentTime` is not updated often enough to measure it directly.
   */
  async function waitForAudioTime(
    paraId: string,
    time: number,
    minTime: number,
    rate: number,
  ): Promise<number> {
    for (;;) {
      await waitForFrame()
      const audio = findPlayingAudio()
      const now = (audio?.currentTime ?? 0) * 1000
      if (audio?.dataset.paraId === paraId && now > minTime) return performance.now() + (time - now) / rate
    }
  }

  async function measureSilences(speed: Speed, count: number): Promise<number[]> {
    await setSpeed(speed)
    const rate = getters['ReadingSettingsStore/getPlaybackRate']
    const paragraphs = listNarratedParagraphs().slice(2, count + 3)
    const silences: number[] = []
    for (const [index, next] of paragraphs.slice(1).entries()) {
      const paraId = paragraphs[index] ?? ''
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: getBookId(), preloadCount: 3 })
      const end = getWordTimes(paraId)?.[0].at(-1)?.[1] ?? NaN
      const start = getWordTimes(next)?.[0][0]?.[0] ?? NaN
      await store.dispatch('PlaybackStore/playParagraph', { paraId, time: Math.max(end - 1000, 1) })
      const endMoment = await waitForAudioTime(paraId, end, end - 300, rate)
      const startMoment = await waitForAudioTime(next, start, start + 200, rate)
      silences.push(startMoment - endMoment - getters['PublicationStore/getPauseMsByParaId'](paraId))
    }
    await store.dispatch('PlaybackStore/pause')
    return silences
  }

  const audioUrls = new Set<string>()
  let maxAudioFiles = 0
  const { createObjectURL, revokeObjectURL } = URL
  URL.createObjectURL = (source) => {
    const url = createObjectURL(source)
    if (source instanceof Blob && source.type.startsWith('audio')) audioUrls.add(url)
    maxAudioFiles = Math.max(maxAudioFiles, audioUrls.size)
    return url
  }
  URL.revokeObjectURL = (url) => {
    audioUrls.delete(url)
    revokeObjectURL(url)
  }

  async function measureScrolling(): Promise<number> {
    let longest = 0
    const observer = new PerformanceObserver((list) => {
      longest = Math.max(longest, ...list.getEntries().map(({ duration }) => duration))
    })
    observer.observe({ type: 'longtask' })
    const getLowestItem = () =>
      Number([...document.querySelectorAll('.item')].at(-1)?.getAttribute('item-index'))
    // About 60 paragraphs below the screen are rendered, too. So when number 360 is rendered, 300 have been scrolled.
    const last = Math.min(360, getters['PublicationStore/geTotalContentItemCount'] - 1)
    for (const step of [60, -60]) {
      // Scrolls with pauses, as users do. More text is rendered during the pauses.
      while (step > 0 ? getLowestItem() < last : scrollY > 0) {
        for (let count = 0; count < 60; count += 1) {
          scrollBy(0, step)
          await waitForFrame()
        }
        await new Promise((resolve) => setTimeout(resolve, 400))
      }
    }
    observer.disconnect()
    return longest
  }

  async function waitForNarration(bookId: string): Promise<void> {
    const isReady = () =>
      getters['PlaybackStore/getCurrentBookId'] === bookId && getters['PublicationStore/isScrollStabled']
    while (!isReady()) await waitForFrame()
  }

  window.reading = {
    measureHighlightDelays,
    measureSilences,
    getMaxAudioFiles: () => maxAudioFiles,
    measureScrolling,
    waitForNarration,
  }
}

/** Adds the object `reading` to the window, with functions that measure the open book. */
export const installReadingMeasures = async (page: Page): Promise<void> =>
  (await getStore(page)).evaluate(defineReadingMeasures)
