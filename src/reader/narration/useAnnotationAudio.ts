import { nextTick, onScopeDispose, reactive, type Ref } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import type { ActionPayload } from '@/core/store'
import { trackRequests } from '@/core/utilities/trackRequests'
import { localize } from '@/i18n/LocalizationService'
import { AudioLink } from '@/reader/narration/AudioLink'
import { awaitSpeechEnd } from '@/reader/narration/awaitSpeechEnd'
import { getTime, seek, type Sound } from '@/reader/narration/Sound'
import { InTextRangeLocator, type RangeLocator } from '@/reader/text/LocatorModel'

export interface AnnotationAudioEvent {
  type: 'annotationAudioError'
  data: { error: unknown }
}

interface Clip {
  src: string
  /** In ms of the sound; without an end it is heard to its own. */
  start?: number
  end?: number
}

type SpokenText = ActionPayload<'PlaybackStore/playTts'>

/** In ms: less is not heard as a word. */
const SHORTEST = 150

const logger = getLogger('AnnotationAudio')

/** Reads a few words by themselves: from the narration, or as speech that the server makes. */
export function useAnnotationAudio(
  publicationId: string,
  sound: Readonly<Ref<Sound | null>>,
  emit: (event: AnnotationAudioEvent) => void,
) {
  const store = useAppStore()
  const { getters } = store
  const link = reactive(AudioLink.createEmptyLink())
  const beginRequest = trackRequests()
  let stopAwaiting = (): void => {}

  /** Gives the question whether what is asked for next is still the newest wish. */
  function silence(): () => boolean {
    stopAwaiting()
    sound.value?.pause()
    if (getters['PlaybackStore/isHighlightPlaying'])
      store.commit('PlaybackStore/setIsHighlightPlaying', false)
    return beginRequest()
  }

  /** The buttons of the annotation that was heard change back. */
  function stop(): void {
    if (getters['AnnotationsStore/getPlayingAnnId']())
      void store.dispatch('AnnotationsStore/stopPlayingAnnotation')
    else silence()
  }

  function fail(error: unknown): void {
    logger.error('Error occured in AnnotationAudio: ', error)
    // The next press reads the sound anew.
    link.resetToEmpty()
    stop()
    emit({ type: 'annotationAudioError', data: { error } })
  }

  async function play({ src, start = 0, end }: Clip, isNewest: () => boolean): Promise<void> {
    link.setSrc(src)
    await nextTick()
    const audio = sound.value
    // What goes wrong here is told by `checkErrors`.
    await audio?.prepare().catch(() => undefined)
    if (!audio || !isNewest()) return
    if (audio.checkErrors()) {
      if (isNewest()) throw new Error('The sound cannot be played')
      return
    }
    const from = await seek(audio, start)
    if (!isNewest()) return
    store.commit('PlaybackStore/setIsHighlightPlaying', true)
    const rate = getters['ReadingSettingsStore/getPlaybackRate']
    const isHeard = await audio.play(rate)
    if (!isNewest()) return
    if (!isHeard) stop()
    else if (end !== undefined) {
      stopAwaiting = awaitSpeechEnd({
        start: from,
        end,
        rate,
        least: SHORTEST,
        getTime: () => getTime(audio),
        onEnd: stop,
      })
    }
  }

  /** Of a range over several paragraphs the first one is heard, to its last word. */
  async function playRange(
    locator: RangeLocator | undefined,
    isNewest: () => boolean,
    whySilent: unknown = new Error('These words have no sound'),
  ): Promise<void> {
    if (!(locator instanceof InTextRangeLocator)) throw whySilent
    const { startLocator, endLocator } = locator
    const paraId = startLocator.prefixedParagraphId
    // Waits for the lists of the narration too.
    await store
      .dispatch('PlaybackStore/preloadAlignment', { paraId, bookId: publicationId })
      .catch((error) => logger.warn('Error occured: ', error))
    if (!isNewest()) return
    if (!getters['PublicationStore/getAudioLinks']()[paraId]) throw whySilent
    const src = await store.dispatch('PublicationStore/getAudioSourceLink', { publicationId, paraId })
    if (!isNewest()) return URL.revokeObjectURL(src)
    const start = getters['PublicationStore/getTimeByLocator'](publicationId, startLocator)
    const end = startLocator.equalsByBasis(endLocator)
      ? getters['PublicationStore/getEndTimeByLocator'](publicationId, endLocator)
      : getters['PublicationStore/getParagraphAlignment'](publicationId, paraId)?.[0].at(-1)?.[1]
    await play({ src, start: start ?? 0, end: end ?? undefined }, isNewest)
  }

  async function readSpeech({ text, lang }: SpokenText): Promise<Blob> {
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

  async function playSpeech(spoken: SpokenText, isNewest: () => boolean): Promise<void> {
    let speech: Blob
    try {
      speech = await readSpeech(spoken)
    } catch (error) {
      logger.warn(`The narration reads what the server does not speak: ${error}`)
      return isNewest() ? playRange(spoken.locator, isNewest, error) : undefined
    }
    if (isNewest()) await play({ src: URL.createObjectURL(speech) }, isNewest)
  }

  function begin(task: (isNewest: () => boolean) => Promise<void>): void {
    const isNewest = silence()
    task(isNewest).catch((error) => isNewest() && fail(error))
  }

  /** An annotation that was heard until now does not count as playing any longer. */
  function beginSelected(task: (isNewest: () => boolean) => Promise<void>): void {
    stop()
    begin(task)
  }

  const requests: Record<string, (payload: never) => void> = {
    'AnnotationsStore/playAnnotation': ({ locator }: { locator: RangeLocator }) =>
      begin((isNewest) => playRange(locator, isNewest)),
    'PlaybackStore/playHighlight': ({ locator }: { locator: RangeLocator }) =>
      beginSelected((isNewest) => playRange(locator, isNewest)),
    'AnnotationsStore/playTtsAnnotation': (spoken: SpokenText) =>
      begin((isNewest) => playSpeech(spoken, isNewest)),
    'PlaybackStore/playTts': (spoken: SpokenText) =>
      beginSelected((isNewest) => playSpeech(spoken, isNewest)),
    'AnnotationsStore/stopPlayingAnnotation': silence,
    'PlaybackStore/stopPlayingHighlight': stop,
    'PlaybackStore/playFromLocator': stop,
    'PlaybackStore/playParagraph': stop,
    'PlaybackStore/continue': stop,
  }

  const stopFollowing = store.subscribeAction({
    before: ({ type, payload }) => requests[type]?.(payload as never),
  })
  onScopeDispose(() => {
    stopFollowing()
    silence()
    link.resetToEmpty()
  })

  return { link, stop, fail }
}
