import { onBeforeUnmount, onMounted, watch } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import type { ActionPayload, StoreEvent } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { AudioLink } from '@/reader/narration/AudioLink'
import { type AudioPlayerEvent, AudioPlayerEvents } from '@/reader/narration/AudioPlayerEvents'
import type { AudioWrapperInstance } from '@/reader/narration/AudioWrapperInstance'
import { getPauseAfter } from '@/reader/narration/getPauseAfter'
import { useNarrationData } from '@/reader/narration/useNarrationData'
import { type Segment, useParagraphPlayer } from '@/reader/narration/useParagraphPlayer'
import { type InTextLocator, ParagraphLocator } from '@/reader/text/LocatorModel'

type Passage = ActionPayload<'PlaybackStore/playFromLocator'>

/**
 * Returns where to start in a paragraph, in ms of its audio file. Null and 0 mean the first word. Is called after the
 * word times of the paragraph have loaded.
 */
type GetStartTime = () => number | null

/** These actions load word times themselves. If that fails, `useNarration` reports the error. */
const actionsThatLoadWordTimes: string[] = ['PlaybackStore/playParagraph', 'PlaybackStore/playOnThirdScreen']

/**
 * In ms. Some handlers below run before their store action has changed the store. Playback starts with this delay, so
 * that the action can finish first.
 */
const START_DELAY = 100

/** Actions of the Media Session API, such as headset keys, and the actions of `PlaybackStore` that they run. */
const mediaSessionActions = [
  ['pause', 'pause'],
  ['play', 'continue'],
] as const

const logger = getLogger('AudioPlayer')

/**
 * Plays the narration that the actions of `PlaybackStore` request, one paragraph after another. `findAudio` returns the
 * component with the `<audio>` element of a link.
 */
export function useNarration(
  findAudio: (link: AudioLink) => AudioWrapperInstance | undefined,
  emit: (event: AudioPlayerEvent) => void,
) {
  const store = useAppStore()
  const { getters } = store
  const getPublicationId = (): string => getters['OpenParameterStore/getPublicationId'] ?? ''
  const loadNarrationData = useNarrationData(getPublicationId, () => {
    stopAudio()
    player.releaseAllAudio()
  })
  const player = useParagraphPlayer(getPublicationId, findAudio, handleSegmentEnd)
  /** Pauses the narration in all other browser tabs when it starts in this one. */
  const otherTabs = new BroadcastChannel('narration')
  otherTabs.onmessage = pauseForOtherAudio
  /** Plays the next paragraph after the narrator's pause. */
  let nextParagraphTimer: ReturnType<typeof setTimeout> | undefined
  /** Where the requested passage ends, perhaps in a later paragraph. Undefined means the end of the publication. */
  let passageEnd: InTextLocator | undefined

  function stopAudio(): void {
    clearTimeout(nextParagraphTimer)
    player.stopAudio()
    if (getters['PlaybackStore/isPlaying']) store.commit('PlaybackStore/setIsPlaying', false)
  }

  async function handleError(error: unknown): Promise<void> {
    await store.dispatch('PlaybackStore/pause')
    if (isNetworkError(error)) {
      emit({ type: AudioPlayerEvents.NETWORK_ERROR, data: { error: ErrorTypes.NETWORK_ERROR } })
      return
    }
    logger.fatal('Error in AudioPlayer: ', error)
    emit({ type: AudioPlayerEvents.ERROR, data: { error } })
  }

  /** Loads the word times of a paragraph. Then makes the paragraph the current one, even if loading has failed. */
  async function selectParagraph(paraId: string, isNewest: () => boolean): Promise<void> {
    try {
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: getPublicationId() })
    } finally {
      if (isNewest()) store.commit('PlaybackStore/setCurrentParaId', paraId)
    }
  }

  const findNextParaId = (paraId: string): string | undefined =>
    getters['PublicationStore/getNextVoicedParaId'](getPublicationId(), paraId) ?? undefined

  /**
   * Loads the audio and word times of the paragraphs after `paraId`. Also seeks to the first word in the next audio
   * file, so that it can start without a delay.
   */
  async function prepareNextParagraphs(paraId: string, isNewest: () => boolean): Promise<void> {
    const bookId = getPublicationId()
    const preloadCount = getters['PlaybackStore/getPreloadCount']
    try {
      await Promise.all([
        player.preloadAudioFrom(paraId),
        store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId, preloadCount }),
      ])
      const nextParaId = findNextParaId(paraId)
      if (!nextParaId) return
      const start = getters['PublicationStore/getStartParaTime'](bookId, nextParaId)
      if (start !== undefined) await player.seekInAdvance(nextParaId, start, isNewest)
    } catch (error) {
      logger.warn(`The next paragraphs were not loaded in advance: ${error}`)
    }
  }

  /** Returns the end of the requested passage, in ms of the paragraph's audio file, if it ends in this paragraph. */
  const findPassageEndTime = (paraId: string): number | null | undefined =>
    passageEnd?.prefixedParagraphId === paraId
      ? getters['PublicationStore/getEndTimeByLocator'](getPublicationId(), passageEnd)
      : undefined

  /**
   * Plays a paragraph. `getStartTime` is only defined if a store action has requested the paragraph. When the narration
   * continues with the next paragraph by itself, playback starts at the first word, without `START_DELAY`.
   */
  async function playParagraph(paraId: string, getStartTime?: GetStartTime): Promise<void> {
    clearTimeout(nextParagraphTimer)
    player.stopAudio()
    const isNewest = player.beginRequest()
    try {
      await selectParagraph(paraId, isNewest)
      const paragraph = { paraId, bookId: getPublicationId() }
      const start = getStartTime?.() || (await store.dispatch('PlaybackStore/calcCurrentTime', paragraph))
      if (!isNewest()) return
      store.commit('PlaybackStore/setCurrentTime', start)
      if (getStartTime) await PromiseUtils.wait(START_DELAY)
      if (!isNewest()) return
      const outcome = await player.playSegment({ paraId, start, end: findPassageEndTime(paraId) }, isNewest)
      if (outcome === 'refused') await store.dispatch('PlaybackStore/pause')
      if (outcome !== 'playing') return
      store.commit('PlaybackStore/setIsPlaying', true)
      void prepareNextParagraphs(paraId, isNewest)
    } catch (error) {
      if (isNewest()) await handleError(error)
    }
  }

  /**
   * Plays the next paragraph, or ends the narration if there is none. `PlaybackStore/isPlaying` stays true between two
   * paragraphs. Otherwise the play buttons would flicker.
   */
  async function playNextParagraph(nextParaId: string | undefined): Promise<void> {
    if (nextParaId) return playParagraph(nextParaId)
    await store.dispatch('PlaybackStore/hideScrubber')
    await store.dispatch('PlaybackStore/pause')
  }

  function handleSegmentEnd({ paraId, end }: Segment): void {
    const nextParaId = findNextParaId(paraId)
    // The segment only has an `end` if the requested passage ends there. But the passage can also end in a paragraph
    // without audio, before the next narrated one.
    const isPassageOver =
      end != null || (passageEnd && (!nextParaId || passageEnd.precedes(new ParagraphLocator(nextParaId))))
    if (isPassageOver) return void store.dispatch('PlaybackStore/pause')
    const pauseDuration = player.isInBackground() ? 0 : getPauseAfter(store, paraId, nextParaId)
    if (!pauseDuration) return void playNextParagraph(nextParaId)
    // The audio is not stopped during the pause, so the last word stays highlighted.
    nextParagraphTimer = setTimeout(() => void playNextParagraph(nextParaId), pauseDuration)
  }

  function startNarration(paraId: string, getStartTime: GetStartTime, endLocator?: InTextLocator): void {
    store.commit('PlaybackStore/setIsUserPlayAudio', true)
    otherTabs.postMessage('')
    stopAudio()
    passageEnd = endLocator
    void playParagraph(paraId, getStartTime)
  }

  function resumeNarration(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId']
    const time = getters['PlaybackStore/getCurrentTime']
    if (paraId) startNarration(paraId, () => time)
  }

  /** Resumes the narration. If it has reached the end of the publication, plays the last paragraph again instead. */
  function resumeOrRepeatLastParagraph(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId'] ?? ''
    const words = getters['PublicationStore/getParagraphAlignment'](getPublicationId(), paraId)?.[1]
    const isAtEnd = words?.at(-1) === getters['PlaybackStore/getCurrentLocator'] && !findNextParaId(paraId)
    if (isAtEnd) startNarration(paraId, () => null)
    else resumeNarration()
  }

  function playFromLocator({ locator: { startLocator }, endLocator }: Passage): void {
    const getStartTime = () => getters['PublicationStore/getTimeByLocator'](getPublicationId(), startLocator)
    startNarration(startLocator.prefixedParagraphId, getStartTime, endLocator)
  }

  function pauseNarration(): void {
    store.commit('PlaybackStore/setIsUserPlayAudio', false)
    stopAudio()
  }

  function pauseForOtherAudio(): void {
    if (!getters['PlaybackStore/isAudioPaused']) void store.dispatch('PlaybackStore/pause')
  }

  /** Handlers by the name of the store action. Each runs before its action changes the store. */
  const actionHandlers: Record<string, (payload: unknown) => void> = {
    'PlaybackStore/continue': resumeOrRepeatLastParagraph,
    'PlaybackStore/playFromLocator': (passage) => playFromLocator(passage as Passage),
    'PlaybackStore/pause': pauseNarration,
    'AnnotationsStore/playAnnotation': pauseForOtherAudio,
    'AnnotationsStore/playTtsAnnotation': pauseForOtherAudio,
    'PlaybackStore/playHighlight': pauseForOtherAudio,
    'PlaybackStore/playTts': pauseForOtherAudio,
  }

  /**
   * Runs after each store action. If the action was `PlaybackStore/playParagraph`, plays the paragraph that it has
   * stored. If the store contains another paragraph, a newer request has replaced this one.
   */
  function handleFinishedAction({ type, payload }: StoreEvent<'actions'>): void {
    if (type !== 'PlaybackStore/playParagraph') return
    const { paraId } = payload as ActionPayload<typeof type>
    const isStored = getters['PlaybackStore/getCurrentParaId'] === paraId
    if (isStored && getters['PlaybackStore/isAudioPlaying']) resumeNarration()
  }

  /**
   * Loads the first audio of a book that opens at its beginning, because many users soon click "Play book" there. If
   * the book opens at another paragraph or as a preview inside another page, its audio is loaded later.
   */
  function preloadFirstParagraphs(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId']
    const startsElsewhere =
      getters['OpenParameterStore/isPreviewMode'] || getters['OpenParameterStore/getParaId']
    if (!paraId || startsElsewhere) return
    priorityContent.addOptional(player.loadAudio(paraId))
    void player.preloadAudioFrom(paraId)
  }

  const unsubscribe = store.subscribeAction({
    before: ({ type, payload }) => actionHandlers[type]?.(payload),
    after: handleFinishedAction,
    error: ({ type }, _state, error) => {
      if (actionsThatLoadWordTimes.includes(type)) void handleError(error)
    },
  })
  onMounted(async () => {
    // Without these handlers, headset keys would pause and play the `<audio>` element directly. The store would then
    // not know whether the narration plays.
    for (const [mediaAction, storeAction] of mediaSessionActions) {
      navigator.mediaSession?.setActionHandler(
        mediaAction,
        () => void store.dispatch(`PlaybackStore/${storeAction}`),
      )
    }
    const publicationId = getPublicationId()
    await loadNarrationData()
    if (publicationId === getPublicationId()) preloadFirstParagraphs()
    emit({ type: AudioPlayerEvents.MOUNTED, data: {} })
  })
  onBeforeUnmount(() => {
    otherTabs.close()
    for (const [mediaAction] of mediaSessionActions)
      navigator.mediaSession?.setActionHandler(mediaAction, null)
    unsubscribe()
    stopAudio()
  })

  watch(
    [() => getters['PlaybackStore/getCurrentParaId'], () => getters['PublicationStore/isScrollStabled']],
    ([paraId, isTextShown]) => {
      const playingParaId = player.getPlayingParaId()
      if (playingParaId && playingParaId !== paraId) stopAudio()
      // Audio must not delay the text, so it is loaded afterwards. During playback, `prepareNextParagraphs` loads it.
      if (isTextShown && !getters['PlaybackStore/isAudioPlaying']) void player.preloadAudioFrom(paraId)
    },
  )

  const { links, onTimeUpdate, onEnded, onPause, onPlay } = player
  return { links, onTimeUpdate, onEnded, onPause, onPlay, handleError }
}
