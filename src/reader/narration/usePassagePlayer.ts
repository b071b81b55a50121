import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { AudioLink } from '@/reader/narration/AudioLink'
import type { AudioWrapperInstance } from '@/reader/narration/AudioWrapperInstance'
import { getPauseAfter } from '@/reader/narration/getPauseAfter'
import { type Segment, useParagraphPlayer } from '@/reader/narration/useParagraphPlayer'
import { type InTextLocator, ParagraphLocator } from '@/reader/text/LocatorModel'

/**
 * Returns where to start in a paragraph, in ms of its audio file. Null and 0 mean the first word. Is called after the
 * word times of the paragraph have loaded.
 */
export type GetStartTime = () => number | null

interface PlayOptions {
  getStartTime?: GetStartTime
  /** In ms. */
  delay?: number
}

/**
 * In ms. A passage is requested before its store action has changed the store. Playback starts with this delay, so that
 * the action can finish first.
 */
const PASSAGE_DELAY = 100

const logger = getLogger('AudioPlayer')

function isPassageOver(
  passageEnd: InTextLocator | undefined,
  playedSegment: Segment,
  nextParaId: string | undefined,
): boolean {
  // A segment only has an `end` if the passage ends there.
  if (playedSegment.end != null) return true
  if (!passageEnd) return false
  // The passage can also end in a paragraph without audio, before the next narrated one.
  return !nextParaId || passageEnd.precedes(new ParagraphLocator(nextParaId))
}

/** Plays one paragraph after another, with the narrator's pauses between them. */
export function usePassagePlayer(
  getPublicationId: () => string,
  findAudio: (link: AudioLink) => AudioWrapperInstance | undefined,
  onError: (error: unknown) => Promise<void>,
) {
  const store = useAppStore()
  const { getters } = store
  const player = useParagraphPlayer(getPublicationId, findAudio, handleSegmentEnd)
  /** Where the passage ends, perhaps in a later paragraph. Undefined means the end of the publication. */
  let passageEnd: InTextLocator | undefined
  /** Plays the next paragraph after the narrator's pause. */
  let nextParagraphTimer: ReturnType<typeof setTimeout> | undefined

  /**
   * Stops the audio, but `PlaybackStore/isPlaying` stays true. Otherwise the play buttons would flicker between two
   * paragraphs.
   */
  function stopParagraph(): void {
    clearTimeout(nextParagraphTimer)
    player.stopAudio()
  }

  function stopPassage(): void {
    stopParagraph()
    if (getters['PlaybackStore/isPlaying']) store.commit('PlaybackStore/setIsPlaying', false)
  }

  /** Plays from a paragraph to `end` or, if it is undefined, to the end of the publication. */
  function playPassage(paraId: string, getStartTime: GetStartTime, end?: InTextLocator): void {
    stopPassage()
    passageEnd = end
    void playParagraph(paraId, { getStartTime, delay: PASSAGE_DELAY })
  }

  async function playParagraph(paraId: string, { getStartTime, delay = 0 }: PlayOptions = {}): Promise<void> {
    stopParagraph()
    const isNewest = player.beginRequest()
    try {
      await switchToParagraph(paraId, isNewest)
      const paragraph = { paraId, bookId: getPublicationId() }
      const start = getStartTime?.() || (await store.dispatch('PlaybackStore/calcCurrentTime', paragraph))
      if (!isNewest()) return
      store.commit('PlaybackStore/setCurrentTime', start)
      if (delay) await PromiseUtils.wait(delay)
      if (!isNewest()) return
      const outcome = await player.playSegment({ paraId, start, end: findPassageEndTime(paraId) }, isNewest)
      if (outcome === 'refused') await store.dispatch('PlaybackStore/pause')
      if (outcome !== 'playing') return
      store.commit('PlaybackStore/setIsPlaying', true)
      void prepareNextParagraphs(paraId, isNewest)
    } catch (error) {
      if (isNewest()) await onError(error)
    }
  }

  /** Loads the word times of a paragraph. Then makes the paragraph the current one, even if loading has failed. */
  async function switchToParagraph(paraId: string, isNewest: () => boolean): Promise<void> {
    try {
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: getPublicationId() })
    } finally {
      if (isNewest()) store.commit('PlaybackStore/setCurrentParaId', paraId)
    }
  }

  /** Returns the end of the passage, in ms of the paragraph's audio file, if the passage ends in this paragraph. */
  const findPassageEndTime = (paraId: string): number | null | undefined =>
    passageEnd?.prefixedParagraphId === paraId
      ? getters['PublicationStore/getEndTimeByLocator'](getPublicationId(), passageEnd)
      : undefined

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

  function handleSegmentEnd(segment: Segment): void {
    const nextParaId = findNextParaId(segment.paraId)
    if (isPassageOver(passageEnd, segment, nextParaId)) {
      void store.dispatch('PlaybackStore/pause')
      return
    }
    const continueOrEnd = (): void => {
      if (nextParaId) void playParagraph(nextParaId)
      else void endNarration()
    }
    const pauseDuration = player.isInBackground() ? 0 : getPauseAfter(store, segment.paraId, nextParaId)
    // If the audio fails during the pause, the pause begins again.
    clearTimeout(nextParagraphTimer)
    // The audio is not stopped during the pause, so the last word stays highlighted.
    if (pauseDuration) nextParagraphTimer = setTimeout(continueOrEnd, pauseDuration)
    else continueOrEnd()
  }

  /** Hides the scrubber and pauses at the end of the publication. */
  async function endNarration(): Promise<void> {
    await store.dispatch('PlaybackStore/hideScrubber')
    await store.dispatch('PlaybackStore/pause')
  }

  return { ...player, playPassage, stopPassage }
}
