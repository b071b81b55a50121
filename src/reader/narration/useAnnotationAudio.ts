import { nextTick, onScopeDispose, reactive, type Ref } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { type AppStore, type ReadStore, useAppStore } from '@/core/readerStore'
import type { ActionPayload } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { localize } from '@/i18n/LocalizationService'
import { AudioLink } from '@/reader/narration/AudioLink'
import { type AudioWrapperInstance, getTimeMs, seekToMs } from '@/reader/narration/AudioWrapperInstance'
import { scheduleSpeechEnd } from '@/reader/narration/scheduleSpeechEnd'
import { InTextRangeLocator, type RangeLocator } from '@/reader/text/LocatorModel'

export interface AnnotationAudioEvent {
  type: 'annotationAudioError'
  data: { error: unknown }
}

/** A part of an audio file. Times are in ms. Without them, the whole file is played. */
interface Clip {
  src: string
  start?: number
  end?: number
}

type SpokenText = ActionPayload<'PlaybackStore/playTts'>

/** Loads and plays audio. Must stop as soon as `isNewest` returns false, because there is a newer request then. */
type Play = (isNewest: () => boolean) => Promise<void>

/** In ms. Clips are played for at least this long, because shorter ones cannot be understood. */
const MIN_DURATION = 150

const logger = getLogger('AnnotationAudio')

/** Returns the start and end of a range in the audio file of its first paragraph, in ms. */
function getClipTimes(
  { getters }: ReadStore,
  publicationId: string,
  { startLocator, endLocator }: InTextRangeLocator,
): { start: number; end: number | undefined } {
  const start = getters['PublicationStore/getTimeByLocator'](publicationId, startLocator) ?? 0
  if (startLocator.equalsByBasis(endLocator)) {
    const end = getters['PublicationStore/getEndTimeByLocator'](publicationId, endLocator)
    return { start, end: end ?? undefined }
  }
  // The range ends in another paragraph, so the clip ends with the last word of the first one.
  const paraId = startLocator.prefixedParagraphId
  const wordTimes = getters['PublicationStore/getParagraphAlignment'](publicationId, paraId)?.[0]
  return { start, end: wordTimes?.at(-1)?.[1] }
}

/** Requests speech from the server. If the server's limit is exceeded, tells the user. */
async function fetchSpeech(store: AppStore, { text, lang }: SpokenText): Promise<Blob> {
  const response = await store.dispatch('AnnotationsStore/sendRequestToCreateTts', { text, lang })
  const speech = response?.data
  if (speech?.type === 'audio/mpeg') return speech
  const answer = speech && (JSON.parse(await speech.text()) as { limitExceeded?: boolean } | null)
  if (answer?.limitExceeded) {
    const message = localize('Annotations.Audio.Polly.limit.error')
    await store.dispatch('ManagePopupStore/openToaster', { text: message })
  }
  throw Object.assign(new Error('get incorrect server response'), { type: ErrorTypes.EMPTY_DATA })
}

/**
 * Plays the words of an annotation, or words that the user looks up in the dictionary. Their audio is a part of the
 * narration, or speech that the server creates from the text.
 */
export function useAnnotationAudio(
  publicationId: string,
  audioRef: Readonly<Ref<AudioWrapperInstance | null>>,
  emit: (event: AnnotationAudioEvent) => void,
) {
  const store = useAppStore()
  const { getters } = store
  const link = reactive(AudioLink.createEmptyLink())
  /** Cancels earlier requests. Returns a function that returns true until the next request begins. */
  const beginRequest = createRequestTracker()
  const cancelRequests = (): void => void beginRequest()
  let cancelSpeechEnd = (): void => {}

  /** Stops the audio and cancels all requests. */
  function stopAudio(): void {
    cancelSpeechEnd()
    audioRef.value?.pause()
    if (getters['PlaybackStore/isHighlightPlaying'])
      store.commit('PlaybackStore/setIsHighlightPlaying', false)
    cancelRequests()
  }

  /** Stops the audio. If it belongs to an annotation, also resets the play button of the annotation. */
  function stopAudioAndAnnotation(): void {
    if (getters['AnnotationsStore/getPlayingAnnId']()) {
      // `actionHandlers` calls `stopAudio` for this action.
      void store.dispatch('AnnotationsStore/stopPlayingAnnotation')
    } else {
      stopAudio()
    }
  }

  function handleError(error: unknown): void {
    logger.error('Error occured in AnnotationAudio: ', error)
    // Makes the next attempt load the file again.
    link.resetToEmpty()
    stopAudioAndAnnotation()
    emit({ type: 'annotationAudioError', data: { error } })
  }

  async function playClip({ src, start = 0, end }: Clip, isNewest: () => boolean): Promise<void> {
    link.setSrc(src)
    await nextTick()
    const audio = audioRef.value
    // `checkErrors` below handles loading errors.
    await audio?.ensureLoaded().catch(() => undefined)
    if (!audio || !isNewest()) return
    // Also reports the error. For most errors, `handleError` then runs and cancels this request.
    const hasFailed = audio.checkErrors()
    if (hasFailed) {
      // The other errors were only logged, so the caller must handle them.
      if (isNewest()) throw new Error('The audio cannot be played')
      return
    }
    const actualStart = await seekToMs(audio, start)
    if (!isNewest()) return
    store.commit('PlaybackStore/setIsHighlightPlaying', true)
    const rate = getters['ReadingSettingsStore/getPlaybackRate']
    const hasStarted = await audio.play(rate)
    if (!isNewest()) return
    if (!hasStarted) {
      stopAudioAndAnnotation()
      return
    }
    // At the end of the file, `AnnotationAudio` stops the audio.
    if (end === undefined) return
    cancelSpeechEnd = scheduleSpeechEnd({
      start: actualStart,
      end,
      rate,
      minDuration: MIN_DURATION,
      getTime: () => getTimeMs(audio),
      onEnd: stopAudioAndAnnotation,
    })
  }

  /**
   * Plays the narration of a range. If the range covers several paragraphs, only its part in the first one is played.
   * Throws `errorIfNotNarrated` if that paragraph is not narrated.
   */
  async function playNarration(
    locator: RangeLocator | undefined,
    isNewest: () => boolean,
    errorIfNotNarrated: unknown = new Error('These words are not narrated'),
  ): Promise<void> {
    if (!(locator instanceof InTextRangeLocator)) throw errorIfNotNarrated
    const paraId = locator.startLocator.prefixedParagraphId
    // This also waits until the narrated paragraphs of the publication are known.
    await store
      .dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: publicationId })
      .catch((error) => logger.warn('Error occured: ', error))
    if (!isNewest()) return
    if (!getters['PublicationStore/getAudioLinks']()[paraId]) throw errorIfNotNarrated
    const src = await store.dispatch('PublicationStore/getAudioSourceLink', { publicationId, paraId })
    if (!isNewest()) return URL.revokeObjectURL(src)
    await playClip({ src, ...getClipTimes(store, publicationId, locator) }, isNewest)
  }

  /**
   * Plays the text as speech from the server or, if that fails, as narration. If there is no narration either, throws
   * the error of the server.
   */
  async function playSpeech(spokenText: SpokenText, isNewest: () => boolean): Promise<void> {
    let speech: Blob
    try {
      speech = await fetchSpeech(store, spokenText)
    } catch (error) {
      logger.warn(`The server has created no speech, so the narration is played: ${error}`)
      if (!isNewest()) return
      return playNarration(spokenText.locator, isNewest, error)
    }
    if (isNewest()) await playClip({ src: URL.createObjectURL(speech) }, isNewest)
  }

  function stopAudioAndPlay(play: Play): void {
    stopAudio()
    const isNewest = beginRequest()
    play(isNewest).catch((error) => {
      if (isNewest()) handleError(error)
    })
  }

  /** Plays words that do not belong to an annotation. If an annotation is playing, resets its play button. */
  function stopAnnotationAndPlay(play: Play): void {
    stopAudioAndAnnotation()
    stopAudioAndPlay(play)
  }

  /**
   * Handlers by the name of the store action. Each runs before its action changes the store. The actions that play an
   * annotation then reset the play button of the previous one themselves, so their handlers only stop its audio.
   */
  const actionHandlers: Record<string, (payload: never) => void> = {
    'AnnotationsStore/playAnnotation': ({ locator }: { locator: RangeLocator }) =>
      stopAudioAndPlay((isNewest) => playNarration(locator, isNewest)),
    'PlaybackStore/playHighlight': ({ locator }: { locator: RangeLocator }) =>
      stopAnnotationAndPlay((isNewest) => playNarration(locator, isNewest)),
    'AnnotationsStore/playTtsAnnotation': (spokenText: SpokenText) =>
      stopAudioAndPlay((isNewest) => playSpeech(spokenText, isNewest)),
    'PlaybackStore/playTts': (spokenText: SpokenText) =>
      stopAnnotationAndPlay((isNewest) => playSpeech(spokenText, isNewest)),
    'AnnotationsStore/stopPlayingAnnotation': stopAudio,
    'PlaybackStore/stopPlayingHighlight': stopAudioAndAnnotation,
    'PlaybackStore/playFromLocator': stopAudioAndAnnotation,
    'PlaybackStore/playParagraph': stopAudioAndAnnotation,
    'PlaybackStore/continue': stopAudioAndAnnotation,
  }

  const unsubscribe = store.subscribeAction({
    before: ({ type, payload }) => actionHandlers[type]?.(payload as never),
  })
  onScopeDispose(() => {
    unsubscribe()
    stopAudio()
    link.resetToEmpty()
  })

  return { link, stopAudioAndAnnotation, handleError }
}
