import { onBeforeUnmount, onMounted, watch } from 'vue'
import { awaitedContent } from '@/core/awaitedContent'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import type { ActionPayload, StoreEvent } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { AudioLink } from '@/reader/narration/AudioLink'
import { type AudioPlayerEvent, AudioPlayerEvents } from '@/reader/narration/AudioPlayerEvents'
import { getPauseAfter } from '@/reader/narration/getPauseAfter'
import { useNarrationLists } from '@/reader/narration/useNarrationLists'
import type { Sound } from '@/reader/narration/Sound'
import { type Passage, useVoice } from '@/reader/narration/useVoice'
import { type InTextLocator, ParagraphLocator } from '@/reader/text/LocatorModel'

type PlayedPassage = ActionPayload<'PlaybackStore/playFromLocator'>

/** Asked once the word times of the paragraph are there; nothing stands for the first word. */
type FindStart = () => number | null

/** They look for their word times before they reach the player. */
const searchingStarts: string[] = ['PlaybackStore/playParagraph', 'PlaybackStore/playOnThirdScreen']

/** The store's own changes after a request land first. */
const START_DELAY = 100

const headsetKeys = [
  ['pause', 'pause'],
  ['play', 'continue'],
] as const

const logger = getLogger('AudioPlayer')

/** Turns the requests of `PlaybackStore` into sound, paragraph after paragraph. */
export function useNarration(
  findSound: (link: AudioLink) => Sound | undefined,
  emit: (event: AudioPlayerEvent) => void,
) {
  const store = useAppStore()
  const { getters } = store
  const getPublicationId = (): string => getters['OpenParameterStore/getPublicationId'] ?? ''
  const loadLists = useNarrationLists(getPublicationId, () => {
    stop()
    voice.releaseAll()
  })
  const voice = useVoice(getPublicationId, findSound, endPassage)
  /** Whoever starts a voice in one tab listens no longer to that of another. */
  const otherTabs = new BroadcastChannel('narration')
  otherTabs.onmessage = giveWay
  let pauseTimer: ReturnType<typeof setTimeout> | undefined
  /** The last word of a passage that was asked for, which may lie some paragraphs further on. */
  let goal: InTextLocator | undefined

  function stop(): void {
    clearTimeout(pauseTimer)
    voice.silence()
    if (getters['PlaybackStore/isPlaying']) store.commit('PlaybackStore/setIsPlaying', false)
  }

  async function fail(error: unknown): Promise<void> {
    await store.dispatch('PlaybackStore/pause')
    if (isNetworkError(error)) {
      emit({ type: AudioPlayerEvents.NETWORK_ERROR, data: { error: ErrorTypes.NETWORK_ERROR } })
      return
    }
    logger.fatal('Error in AudioPlayer: ', error)
    emit({ type: AudioPlayerEvents.ERROR, data: { error } })
  }

  async function loadWordTimes(paraId: string, isNewest: () => boolean): Promise<void> {
    try {
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: getPublicationId() })
    } finally {
      if (isNewest()) store.commit('PlaybackStore/setCurrentParaId', paraId)
    }
  }

  const findNextParagraph = (paraId: string): string | undefined =>
    getters['PublicationStore/getNextVoicedParaId'](getPublicationId(), paraId) ?? undefined

  /** The next paragraph waits at its first word, so that the narrator's pause is not prolonged. */
  async function prepareNext(paraId: string, isNewest: () => boolean): Promise<void> {
    const bookId = getPublicationId()
    const preloadCount = getters['PlaybackStore/getPreloadCount']
    try {
      await Promise.all([
        voice.prepare(paraId),
        store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId, preloadCount }),
      ])
      const next = findNextParagraph(paraId)
      if (!next) return
      const start = getters['PublicationStore/getStartParaTime'](bookId, next)
      if (start !== undefined) await voice.cue(next, start, isNewest)
    } catch (error) {
      logger.warn(`The next paragraph was not prepared: ${error}`)
    }
  }

  const findEnd = (paraId: string): number | null | undefined =>
    goal?.prefixedParagraphId === paraId
      ? getters['PublicationStore/getEndTimeByLocator'](getPublicationId(), goal)
      : undefined

  async function play(paraId: string, findStart?: FindStart): Promise<void> {
    clearTimeout(pauseTimer)
    const isNewest = voice.silence()
    try {
      await loadWordTimes(paraId, isNewest)
      const place = { paraId, bookId: getPublicationId() }
      const start = findStart?.() || (await store.dispatch('PlaybackStore/calcCurrentTime', place))
      if (!isNewest()) return
      store.commit('PlaybackStore/setCurrentTime', start)
      if (findStart) await PromiseUtils.wait(START_DELAY)
      if (!isNewest()) return
      const outcome = await voice.speak({ paraId, start, end: findEnd(paraId) }, isNewest)
      if (outcome === 'refused') await store.dispatch('PlaybackStore/pause')
      if (outcome !== 'heard') return
      store.commit('PlaybackStore/setIsPlaying', true)
      void prepareNext(paraId, isNewest)
    } catch (error) {
      if (isNewest()) await fail(error)
    }
  }

  /** The narration counts as playing all the while, so no symbol changes between two paragraphs. */
  async function goOn(paraId: string | undefined): Promise<void> {
    if (paraId) return play(paraId)
    await store.dispatch('PlaybackStore/hideScrubber')
    await store.dispatch('PlaybackStore/pause')
  }

  function endPassage({ paraId, end }: Passage): void {
    const next = findNextParagraph(paraId)
    const isGoalBehind = goal && (!next || goal.precedes(new ParagraphLocator(next)))
    if (end != null || isGoalBehind) return void store.dispatch('PlaybackStore/pause')
    const pause = voice.isInBackground() ? 0 : getPauseAfter(store, paraId, next)
    if (!pause) return void goOn(next)
    // The sound runs on meanwhile, and its last word stays lit.
    pauseTimer = setTimeout(() => void goOn(next), pause)
  }

  function playAsAsked(paraId: string, findStart: FindStart, endLocator?: InTextLocator): void {
    store.commit('PlaybackStore/setIsUserPlayAudio', true)
    otherTabs.postMessage('')
    stop()
    goal = endLocator
    void play(paraId, findStart)
  }

  function resume(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId']
    const time = getters['PlaybackStore/getCurrentTime']
    if (paraId) playAsAsked(paraId, () => time)
  }

  /** Behind the last word of the publication nothing more follows, so its paragraph is heard again. */
  function goOnOrRepeat(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId'] ?? ''
    const words = getters['PublicationStore/getParagraphAlignment'](getPublicationId(), paraId)?.[1]
    const isOver = words?.at(-1) === getters['PlaybackStore/getCurrentLocator'] && !findNextParagraph(paraId)
    if (isOver) playAsAsked(paraId, () => null)
    else resume()
  }

  function playFromLocator({ locator: { startLocator }, endLocator }: PlayedPassage): void {
    const findStart = () => getters['PublicationStore/getTimeByLocator'](getPublicationId(), startLocator)
    playAsAsked(startLocator.prefixedParagraphId, findStart, endLocator)
  }

  function pause(): void {
    store.commit('PlaybackStore/setIsUserPlayAudio', false)
    stop()
  }

  /** Somebody wants to hear a few words by themselves, or another book. */
  function giveWay(): void {
    if (!getters['PlaybackStore/isAudioPaused']) void store.dispatch('PlaybackStore/pause')
  }

  const requests: Record<string, (payload: unknown) => void> = {
    'PlaybackStore/continue': goOnOrRepeat,
    'PlaybackStore/playFromLocator': (passage) => playFromLocator(passage as PlayedPassage),
    'PlaybackStore/pause': pause,
    'AnnotationsStore/playAnnotation': giveWay,
    'AnnotationsStore/playTtsAnnotation': giveWay,
    'PlaybackStore/playHighlight': giveWay,
    'PlaybackStore/playTts': giveWay,
  }

  /** By now the store has found the time, unless something newer was asked for meanwhile. */
  function followPlayParagraph({ type, payload }: StoreEvent<'actions'>): void {
    if (type !== 'PlaybackStore/playParagraph') return
    const { paraId } = payload as ActionPayload<typeof type>
    const isCurrent = getters['PlaybackStore/getCurrentParaId'] === paraId
    if (isCurrent && getters['PlaybackStore/isAudioPlaying']) resume()
  }

  /** Whoever opens a book there soon presses "Play book". An excerpt stands on a page that is read for other things. */
  function prepareBeginning(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId']
    const isElsewhere = getters['OpenParameterStore/isPreviewMode'] || getters['OpenParameterStore/getParaId']
    if (!paraId || isElsewhere) return
    awaitedContent.addBriefly(voice.load(paraId))
    void voice.prepare(paraId)
  }

  const stopSubscription = store.subscribeAction({
    before: ({ type, payload }) => requests[type]?.(payload),
    after: followPlayParagraph,
    error: ({ type }, _state, error) => {
      if (searchingStarts.includes(type)) void fail(error)
    },
  })
  onMounted(async () => {
    // Otherwise the keys of a headset stop and start the sound behind the back of the store.
    for (const [key, action] of headsetKeys) {
      navigator.mediaSession?.setActionHandler(key, () => void store.dispatch(`PlaybackStore/${action}`))
    }
    const publicationId = getPublicationId()
    await loadLists()
    if (publicationId === getPublicationId()) prepareBeginning()
    emit({ type: AudioPlayerEvents.MOUNTED, data: {} })
  })
  onBeforeUnmount(() => {
    otherTabs.close()
    for (const [key] of headsetKeys) navigator.mediaSession?.setActionHandler(key, null)
    stopSubscription()
    stop()
  })

  watch(
    [() => getters['PlaybackStore/getCurrentParaId'], () => getters['PublicationStore/isScrollStabled']],
    ([paraId, isTextShown]) => {
      const spoken = voice.getSpokenParagraph()
      if (spoken && spoken !== paraId) stop()
      // In the middle of a book the text comes first: nobody listens yet. While somebody does, the next sounds follow
      // the one that starts.
      if (isTextShown && !getters['PlaybackStore/isAudioPlaying']) void voice.prepare(paraId)
    },
  )

  const { links, onTimeUpdate, onFileEnd, onStop, onStart } = voice
  return { links, onTimeUpdate, onFileEnd, onStop, onStart, fail }
}
