import type { RootStore } from '@/core/readerStore'

type Speed = 'lowest' | 'normal' | 'highest'

export interface ReadingMeasures {
  /** How late each word is lit, in ms: read when the highlighter has just been put on it. */
  measureWords: (speed: Speed, count: number) => Promise<number[]>
  /** The silence between each two paragraphs without the narrator's own pause, in ms. */
  measureSilences: (speed: Speed, count: number) => Promise<number[]>
  /** The most sounds that were kept in memory at a time. */
  countSounds: () => number
  /** The longest task while 300 paragraphs are scrolled through, down and up, in ms; 0 when none is long. */
  measureScrolling: () => Promise<number>
  awaitNarration: (bookId: string) => Promise<void>
}

declare global {
  interface Window {
    reading: ReadingMeasures
  }
}

/** Runs in the page of the built application, so it uses nothing from outside itself. */
export function installReadingMeasures(): void {
  const host = document.querySelector('#application') as unknown as {
    __vue_app__: { config: { globalProperties: { $store: RootStore } } }
  }
  const store = host.__vue_app__.config.globalProperties.$store
  const { getters } = store

  const frame = (): Promise<number> => new Promise((resolve) => requestAnimationFrame(resolve))
  const getBookId = (): string => getters['OpenParameterStore/getPublicationId'] ?? ''
  const getVoiced = (): string[] => Object.keys(getters['PublicationStore/getAudioLinks']())
  const getTimes = (paraId: string) => getters['PublicationStore/getParagraphAlignment'](getBookId(), paraId)
  const getVoice = () => [...document.querySelectorAll('audio')].find(({ paused }) => !paused)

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

  async function measureWords(speed: Speed, count: number): Promise<number[]> {
    await setSpeed(speed)
    const delays: number[] = []
    let last = ''
    const observer = new MutationObserver(() => {
      const word = getters['PlaybackStore/getCurrentLocator']
      const voice = getVoice()
      if (!word || !voice || word === last) return
      last = word
      const [times = [], words = []] = getTimes(voice.dataset.paraId ?? '') ?? []
      // In the gap between two words the second one is lit already, and so is the first of a paragraph.
      const due = times[words.indexOf(word) - 1]?.[1]
      if (due !== undefined) delays.push((voice.currentTime * 1000 - due) / voice.playbackRate)
    })
    observer.observe(document.body, { subtree: true, attributeFilter: ['style'] })
    await store.dispatch('PlaybackStore/playParagraph', { paraId: getVoiced()[2] ?? '' })
    while (delays.length < count) await frame()
    observer.disconnect()
    await store.dispatch('PlaybackStore/pause')
    return delays
  }

  /** When the sound passes a time; the clock of its element tells it from a little way off. */
  async function findMoment(paraId: string, time: number, seenFrom: number, rate: number): Promise<number> {
    for (;;) {
      await frame()
      const voice = getVoice()
      const now = (voice?.currentTime ?? 0) * 1000
      if (voice?.dataset.paraId === paraId && now > seenFrom) return performance.now() + (time - now) / rate
    }
  }

  async function measureSilences(speed: Speed, count: number): Promise<number[]> {
    await setSpeed(speed)
    const rate = getters['ReadingSettingsStore/getPlaybackRate']
    const paragraphs = getVoiced().slice(2, count + 3)
    const silences: number[] = []
    for (const [index, next] of paragraphs.slice(1).entries()) {
      const paraId = paragraphs[index] ?? ''
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: getBookId(), preloadCount: 3 })
      const end = getTimes(paraId)?.[0].at(-1)?.[1] ?? NaN
      const start = getTimes(next)?.[0][0]?.[0] ?? NaN
      await store.dispatch('PlaybackStore/playParagraph', { paraId, time: Math.max(end - 1000, 1) })
      const ended = await findMoment(paraId, end, end - 300, rate)
      const begun = await findMoment(next, start, start + 200, rate)
      silences.push(begun - ended - getters['PublicationStore/getPauseMsByParaId'](paraId))
    }
    await store.dispatch('PlaybackStore/pause')
    return silences
  }

  const sounds = new Set<string>()
  let mostSounds = 0
  const { createObjectURL, revokeObjectURL } = URL
  URL.createObjectURL = (source) => {
    const address = createObjectURL(source)
    if (source instanceof Blob && source.type.startsWith('audio')) sounds.add(address)
    mostSounds = Math.max(mostSounds, sounds.size)
    return address
  }
  URL.revokeObjectURL = (address) => {
    sounds.delete(address)
    revokeObjectURL(address)
  }

  async function measureScrolling(): Promise<number> {
    let longest = 0
    const observer = new PerformanceObserver((list) => {
      longest = Math.max(longest, ...list.getEntries().map(({ duration }) => duration))
    })
    observer.observe({ type: 'longtask' })
    const getLowestItem = () =>
      Number([...document.querySelectorAll('.item')].at(-1)?.getAttribute('item-index'))
    // The window reaches some 60 paragraphs below the screen.
    const last = Math.min(360, getters['PublicationStore/geTotalContentItemCount'] - 1)
    for (const step of [60, -60]) {
      // In strokes, as by hand; the text is drawn on in the rests.
      while (step > 0 ? getLowestItem() < last : scrollY > 0) {
        for (let count = 0; count < 60; count += 1) {
          scrollBy(0, step)
          await frame()
        }
        await new Promise((resolve) => setTimeout(resolve, 400))
      }
    }
    observer.disconnect()
    return longest
  }

  async function awaitNarration(bookId: string): Promise<void> {
    const isThere = () =>
      getters['PlaybackStore/getCurrentBookId'] === bookId && getters['PublicationStore/isScrollStabled']
    while (!isThere()) await frame()
  }

  window.reading = {
    measureWords,
    measureSilences,
    countSounds: () => mostSounds,
    measureScrolling,
    awaitNarration,
  }
}
