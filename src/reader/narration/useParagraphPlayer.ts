import { onScopeDispose, watch } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import type { AudioLink } from '@/reader/narration/AudioLink'
import { type AudioWrapperInstance, getTimeMs, seekToMs } from '@/reader/narration/AudioWrapperInstance'
import { followAudioTime } from '@/reader/narration/followAudioTime'
import { scheduleSpeechEnd } from '@/reader/narration/scheduleSpeechEnd'
import { type AudioPool, useAudioPool } from '@/reader/narration/useAudioPool'

/** A part of a paragraph's narration. Times are in ms of its audio file. */
export interface Segment {
  paraId: string
  start: number
  /** Where playback ends. Without it, the paragraph is played to its last word, and the next paragraph follows. */
  end?: number | null
}

interface PlayingSegment extends Segment {
  audio: AudioWrapperInstance
}

/**
 * "refused" means that the browser does not allow playback yet, "outdated" that the request was cancelled or that the
 * player has been removed from the page.
 */
type PlayOutcome = 'playing' | 'refused' | 'outdated'

interface ParagraphPlayer extends AudioPool {
  /** Stops the audio and cancels all requests. */
  stopAudio: () => void
  /**
   * Begins a request, which cancels all earlier ones. Returns the function `isNewest` for `playSegment` and
   * `seekInAdvance`. It returns false as soon as the request is cancelled. Must be called after `stopAudio`, which
   * would cancel this request, too.
   */
  beginRequest: () => () => boolean
  /** Resolves when playback has started. At the end of the segment, the audio continues until `stopAudio` is called. */
  playSegment: (segment: Segment, isNewest: () => boolean) => Promise<PlayOutcome>
  /** Seeks to `start` in the audio of a paragraph if it is loaded, so that `playSegment` can later start faster. */
  seekInAdvance: (paraId: string, start: number, isNewest: () => boolean) => Promise<void>
  getPlayingParaId: () => string | undefined
  /** Returns true while the page is hidden, or while the Android application is in the background. */
  isInBackground: () => boolean
  /** Updates the current time in the background, where browsers stop animation frames. */
  onTimeUpdate: (link: AudioLink) => void
  /** Ends the segment in the background, where browsers delay the timer that otherwise does this. */
  onEnded: (link: AudioLink) => void
  /** Pauses the narration if the operating system has paused the audio, for example during a phone call. */
  onPause: (link: AudioLink) => void
  /** Resumes the narration if the operating system has resumed the audio. */
  onPlay: (link: AudioLink) => void
}

/**
 * Plays one paragraph at a time, and writes the current time to `PlaybackStore`. `usePassagePlayer` decides which
 * paragraph follows.
 */
export function useParagraphPlayer(
  getPublicationId: () => string,
  findAudio: (link: AudioLink) => AudioWrapperInstance | undefined,
  onSegmentEnd: (segment: Segment) => void,
): ParagraphPlayer {
  const store = useAppStore()
  const { getters } = store
  const audioPool = useAudioPool(getPublicationId)

  let playingSegment: PlayingSegment | undefined
  let stopTimeUpdates = () => {}
  let cancelSpeechEnd = () => {}
  const beginRequest = createRequestTracker()
  const cancelRequests = (): void => void beginRequest()

  const isInBackground = (): boolean =>
    getters['ContextStore/isWebBackground'] ||
    (getters['ContextStore/isAndroid'] && getters['ContextStore/isAppInBackground'])

  function stopAudio(): void {
    stopTimeUpdates()
    cancelSpeechEnd()
    playingSegment?.audio.pause()
    playingSegment = undefined
    cancelRequests()
  }

  async function playSegment(segment: Segment, isNewest: () => boolean): Promise<PlayOutcome> {
    const { paraId } = segment
    const link = await audioPool.loadAudio(paraId)
    const audio = findAudio(link)
    // `checkErrors` below handles loading errors.
    await audio?.ensureLoaded().catch(() => undefined)
    if (!isNewest() || !audio) return 'outdated'
    // Also reports the error. For most errors, `useNarration` then pauses the narration, which cancels this request.
    const hasFailed = audio.checkErrors()
    if (hasFailed) {
      // Makes the next attempt load the file again.
      link.resetToEmpty()
      // The other errors were only logged, so the caller must handle them.
      const wasOnlyLogged = isNewest()
      if (wasOnlyLogged) throw new Error(`The audio of ${paraId} cannot be played`)
      return 'outdated'
    }
    const start = await seekToMs(audio, segment.start)
    if (!isNewest()) return 'outdated'
    const rate = getters['ReadingSettingsStore/getPlaybackRate']
    playingSegment = { ...segment, start, audio }
    startTimeUpdates(audio, start)
    scheduleSegmentEnd(playingSegment, rate)
    const hasStarted = await audio.play(rate)
    if (!isNewest()) return 'outdated'
    return hasStarted ? 'playing' : 'refused'
  }

  function startTimeUpdates(audio: AudioWrapperInstance, start: number): void {
    stopTimeUpdates()
    stopTimeUpdates = followAudioTime({
      start,
      skipImplausibleTimes: getters['ContextStore/isIos'],
      getTime: () => getTimeMs(audio),
      onTime: (time) => store.commit('PlaybackStore/setCurrentTime', time),
    })
  }

  function scheduleSegmentEnd(segment: PlayingSegment, rate: number): void {
    const { paraId, start, audio } = segment
    const wordTimes = getters['PublicationStore/getParagraphAlignment'](getPublicationId(), paraId)?.[0]
    const lastWordEnd = wordTimes?.at(-1)?.[1]
    const end = segment.end ?? lastWordEnd
    if (end === undefined) return
    const onEnd = () => onSegmentEnd(segment)
    cancelSpeechEnd()
    cancelSpeechEnd = scheduleSpeechEnd({ start, end, rate, getTime: () => getTimeMs(audio), onEnd })
  }

  async function seekInAdvance(paraId: string, start: number, isNewest: () => boolean): Promise<void> {
    const link = audioPool.links.value.find((other) => other.paraId === paraId && other.src)
    const audio = link && findAudio(link)
    await audio?.ensureLoaded()
    if (audio && isNewest()) await seekToMs(audio, start)
  }

  // The following functions handle the events of the `<audio>` elements. All elements of the player emit them, also
  // those that only load the next paragraphs.

  /** Returns the playing segment if this link plays it. */
  const findSegmentOfLink = (link: AudioLink): PlayingSegment | undefined =>
    playingSegment?.paraId === link.paraId ? playingSegment : undefined

  function onTimeUpdate(link: AudioLink): void {
    const segment = findSegmentOfLink(link)
    if (!segment || !isInBackground()) return
    const time = getTimeMs(segment.audio)
    if (time >= segment.start) store.commit('PlaybackStore/setCurrentTime', time)
  }

  function onEnded(link: AudioLink): void {
    const segment = findSegmentOfLink(link)
    if (segment && isInBackground()) onSegmentEnd(segment)
  }

  function onPause(link: AudioLink): void {
    const segment = findSegmentOfLink(link)
    if (!segment?.audio.isPausedBeforeEnd()) return
    // Also reports the error. For most errors, `useNarration` then pauses the narration, which calls `stopAudio`.
    const hasFailed = segment.audio.checkErrors()
    if (!hasFailed) {
      void store.dispatch('PlaybackStore/pause')
      return
    }
    const isAlreadyStopped = segment !== playingSegment
    if (isAlreadyStopped) return
    // The next paragraphs can still be played, so only the rest of this one is skipped.
    cancelSpeechEnd()
    onSegmentEnd(segment)
  }

  function onPlay(link: AudioLink): void {
    // `playSegment` sets `playingSegment` before it plays the audio. The operating system does not.
    const wasStartedByPlayer = playingSegment !== undefined
    const audio = findAudio(link)
    if (wasStartedByPlayer || !audio || audio.isPausedBeforeEnd()) return
    void store.dispatch('PlaybackStore/continue')
  }

  watch(
    () => getters['ContextStore/isWebBackground'],
    (isHidden) => {
      if (!isHidden && playingSegment) startTimeUpdates(playingSegment.audio, getTimeMs(playingSegment.audio))
    },
  )
  onScopeDispose(stopAudio)

  return {
    ...audioPool,
    stopAudio,
    beginRequest,
    playSegment,
    seekInAdvance,
    getPlayingParaId: () => playingSegment?.paraId,
    isInBackground,
    onTimeUpdate,
    onEnded,
    onPause,
    onPlay,
  }
}
