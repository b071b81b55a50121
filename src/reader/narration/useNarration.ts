import { onBeforeUnmount, onMounted, watch } from 'vue'
import { priorityContent } from '@/core/priorityContent'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import type { ActionPayload, StoreEvent } from '@/core/store'
import type { AudioLink } from '@/reader/narration/AudioLink'
import { type AudioPlayerEvent, AudioPlayerEvents } from '@/reader/narration/AudioPlayerEvents'
import type { AudioWrapperInstance } from '@/reader/narration/AudioWrapperInstance'
import { useMediaKeys } from '@/reader/narration/useMediaKeys'
import { useNarrationData } from '@/reader/narration/useNarrationData'
import { type GetStartTime, usePassagePlayer } from '@/reader/narration/usePassagePlayer'
import type { InTextLocator } from '@/reader/text/LocatorModel'

type Passage = ActionPayload<'PlaybackStore/playFromLocator'>

/** These actions load word times themselves. If that fails, `useNarration` reports the error. */
const actionsThatLoadWordTimes: string[] = ['PlaybackStore/playParagraph', 'PlaybackStore/playOnThirdScreen']

const logger = getLogger('AudioPlayer')

/**
 * Plays, pauses and resumes the narration when the actions of `PlaybackStore` request it. `findAudio` returns the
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
    player.stopPassage()
    player.releaseAllAudio()
  })
  const player = usePassagePlayer(getPublicationId, findAudio, handleError)
  useMediaKeys()
  /** Pauses the narration in all other browser tabs when it starts in this one. */
  const otherTabs = new BroadcastChannel('narration')
  otherTabs.onmessage = pauseForOtherAudio

  async function handleError(error: unknown): Promise<void> {
    await store.dispatch('PlaybackStore/pause')
    if (isNetworkError(error)) {
      emit({ type: AudioPlayerEvents.NETWORK_ERROR, data: { error: ErrorTypes.NETWORK_ERROR } })
      return
    }
    logger.fatal('Error in AudioPlayer: ', error)
    emit({ type: AudioPlayerEvents.ERROR, data: { error } })
  }

  function startNarration(paraId: string, getStartTime: GetStartTime, endLocator?: InTextLocator): void {
    store.commit('PlaybackStore/setIsUserPlayAudio', true)
    otherTabs.postMessage('')
    player.playPassage(paraId, getStartTime, endLocator)
  }

  function playFromLocator({ locator: { startLocator }, endLocator }: Passage): void {
    const getStartTime = () => getters['PublicationStore/getTimeByLocator'](getPublicationId(), startLocator)
    startNarration(startLocator.prefixedParagraphId, getStartTime, endLocator)
  }

  function resumeNarration(): void {
    const paraId = getters['PlaybackStore/getCurrentParaId']
    const time = getters['PlaybackStore/getCurrentTime']
    if (paraId) startNarration(paraId, () => time)
  }

  /** Resumes the narration. If it has reached the end of the publication, plays the last paragraph again instead. */
  function resumeOrRepeatLastParagraph(): void {
    const publicationId = getPublicationId()
    const paraId = getters['PlaybackStore/getCurrentParaId'] ?? ''
    const words = getters['PublicationStore/getParagraphAlignment'](publicationId, paraId)?.[1]
    const isAtLastWord = words?.at(-1) === getters['PlaybackStore/getCurrentLocator']
    const isAtEnd = isAtLastWord && !getters['PublicationStore/getNextVoicedParaId'](publicationId, paraId)
    if (isAtEnd) startNarration(paraId, () => null)
    else resumeNarration()
  }

  function pauseNarration(): void {
    store.commit('PlaybackStore/setIsUserPlayAudio', false)
    player.stopPassage()
  }

  function pauseForOtherAudio(): void {
    if (!getters['PlaybackStore/isAudioPaused']) void store.dispatch('PlaybackStore/pause')
  }

  /**
   * Pauses the narration if the browser keeps the page in memory for its button "Back". Safari stops the audio there
   * without a "pause" event, so the narration would seem to play after the user has returned.
   */
  function pauseInKeptPage({ persisted }: PageTransitionEvent): void {
    if (persisted && getters['PlaybackStore/isAudioPlaying']) void store.dispatch('PlaybackStore/pause')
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
   * Runs after each store action, but only handles `PlaybackStore/playParagraph`. This action loads the word times, and
   * then stores the paragraph and where to start, so it can only be handled afterwards. If the store contains another
   * paragraph, a newer request has replaced this one.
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
  window.addEventListener('pagehide', pauseInKeptPage)
  onMounted(async () => {
    const publicationId = getPublicationId()
    await loadNarrationData()
    if (publicationId === getPublicationId()) preloadFirstParagraphs()
    emit({ type: AudioPlayerEvents.MOUNTED, data: {} })
  })
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', pauseInKeptPage)
    otherTabs.close()
    unsubscribe()
    player.stopPassage()
  })

  watch(
    [() => getters['PlaybackStore/getCurrentParaId'], () => getters['PublicationStore/isScrollStabled']],
    ([paraId, isTextShown]) => {
      const playingParaId = player.getPlayingParaId()
      if (playingParaId && playingParaId !== paraId) player.stopPassage()
      // Audio must not delay the text, so it is loaded afterwards. During playback, `usePassagePlayer` loads it.
      if (isTextShown && !getters['PlaybackStore/isAudioPlaying']) void player.preloadAudioFrom(paraId)
    },
  )

  const { links, onTimeUpdate, onEnded, onPause, onPlay } = player
  return { links, onTimeUpdate, onEnded, onPause, onPlay, handleError }
}
