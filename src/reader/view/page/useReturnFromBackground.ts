import { onScopeDispose, readonly, ref, watch, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { useAppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { scrollToSpokenWord } from '@/reader/following/scrollToSpokenWord'

/** In ms. The scroll to the spoken word has ended after this time. */
const SETTLING_TIME = 3000

/**
 * Scrolls to the spoken word when the app or the page is visible again. Returns a flag that is true for some seconds
 * after that. While it is true, the text must not scroll with the narration, because the scroll to the word may still be
 * running.
 */
export function useReturnFromBackground(): Readonly<Ref<boolean>> {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const isOutOfBackground = ref(false)
  let settlingTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(settlingTimer))

  const getPublicationId = (): string => getters['OpenParameterStore/getPublicationId']

  function markReturn(): void {
    clearTimeout(settlingTimer)
    isOutOfBackground.value = true
    settlingTimer = setTimeout(() => (isOutOfBackground.value = false), SETTLING_TIME)
  }

  async function showSpokenWord(): Promise<void> {
    // A scroll that began in the background would now continue towards an old position.
    PublicationScrollLogicService.stopAnimateScroll(store)
    const word = await scrollToSpokenWord(store, router)
    markReturn()
    if (!word) return
    await store.dispatch('PlaybackStore/showScrubberByLocator', {
      bookId: getPublicationId(),
      InTextLocator: word.startLocator,
    })
  }

  /** On iOS, the audio continues in the background, but the page is suspended and does not update the stored time. */
  function updateTimeFromAudioElement(): void {
    const playing = [...document.querySelectorAll('audio')].find(
      (audio) => !audio.paused && audio.currentTime > 0 && !audio.ended,
    )
    if (!playing) return
    store.commit('PlaybackStore/setIsPlaying', true)
    store.commit('PlaybackStore/setCurrentTime', playing.currentTime * 1000)
  }

  async function handleAppReturn(): Promise<void> {
    const isIos = getters['ContextStore/isIos']
    if (isIos) updateTimeFromAudioElement()
    await showSpokenWord()
    if (isIos && getters['PlaybackStore/isAudioPlaying']) await store.dispatch('PlaybackStore/continue')
  }

  /**
   * After a click on play in the book header, the text scrolls to the first narrated paragraph. Browsers do not animate
   * this in a hidden page, so it is done without an animation.
   */
  async function jumpToFirstNarratedParagraph(): Promise<void> {
    PublicationScrollLogicService.stopAnimateScroll(store)
    const paraId = getters['PublicationStore/getFirstAudioParagraph']()
    PublicationScrollLogicService.scrollImmediatelyToPara(store, paraId)
    if (getters['PlaybackStore/isAudioPlaying']) return
    await store.dispatch('PlaybackStore/playParagraph', { paraId })
    await store.dispatch('PlaybackStore/preloadAlignment', {
      paraId,
      bookId: getPublicationId(),
      preloadCount: getters['PublicationStore/geTotalContentItemCount'],
    })
  }

  watch(
    () => getters['ContextStore/isAppInBackground'],
    (isInBackground) => (isInBackground ? store.dispatch('PlaybackStore/hideScrubber') : handleAppReturn()),
  )

  const isPlaying = (): boolean => getters['PlaybackStore/isAudioPlaying']
  /**
   * Whether the narration has played since the page was hidden. It can be paused again, for example with the button of
   * a headset, but the spoken word may be several screens further on.
   */
  let hasPlayedWhileHidden = isPlaying()
  watch(isPlaying, (isNowPlaying) => {
    if (isNowPlaying) hasPlayedWhileHidden = true
  })
  watch(
    () => getters['ContextStore/isWebBackground'],
    async (isHidden) => {
      if (!isHidden) {
        if (hasPlayedWhileHidden) await showSpokenWord()
        return
      }
      hasPlayedWhileHidden = isPlaying()
      if (getters['PlaybackStore/getIsTriggeredFromMeta']) await jumpToFirstNarratedParagraph()
    },
  )
  return readonly(isOutOfBackground)
}
