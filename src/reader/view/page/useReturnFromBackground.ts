import { onScopeDispose, readonly, ref, watch, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { type AppStore, useAppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { scrollToSpokenWord } from '@/reader/following/scrollToSpokenWord'

/** In ms. The scroll to the spoken word has ended after this time. */
const SETTLING_TIME = 3000

/** On iOS, the audio continues in the background, but the page is suspended and does not update the stored time. */
function updateTimeFromAudioElement(store: AppStore): void {
  const playing = [...document.querySelectorAll('audio')].find(
    (audio) => !audio.paused && audio.currentTime > 0 && !audio.ended,
  )
  if (!playing) return
  store.commit('PlaybackStore/setIsPlaying', true)
  store.commit('PlaybackStore/setCurrentTime', playing.currentTime * 1000)
}

/**
 * A click on the play button in the book header starts the narration, and the text scrolls to its first paragraph.
 * Browsers do not animate this in a hidden page. So if the page is hidden before the text has arrived there, this
 * function does the rest without an animation.
 */
async function startNarrationInHiddenPage(store: AppStore): Promise<void> {
  const { getters } = store
  PublicationScrollLogicService.stopAnimateScroll(store)
  const paraId = getters['PublicationStore/getFirstAudioParagraph']()
  PublicationScrollLogicService.scrollImmediatelyToPara(store, paraId)
  if (getters['PlaybackStore/isAudioPlaying']) return
  await store.dispatch('PlaybackStore/playParagraph', { paraId })
  await store.dispatch('PlaybackStore/preloadAlignment', {
    paraId,
    bookId: getters['OpenParameterStore/getPublicationId'],
    preloadCount: getters['PublicationStore/geTotalContentItemCount'],
  })
}

/**
 * Scrolls to the spoken word when the phone application returns from the background, or when the browser's tab is
 * visible again. Returns a flag that is true for some seconds after that. While it is true, the text must not scroll
 * with the narration, because the scroll to the word may still be running.
 */
export function useReturnFromBackground(): Readonly<Ref<boolean>> {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const isPlaying = (): boolean => getters['PlaybackStore/isAudioPlaying']

  const isOutOfBackground = ref(false)
  let settlingTimer: ReturnType<typeof setTimeout> | undefined
  /**
   * Whether the narration has played since the page was hidden. It can be paused again, for example with the button of
   * a headset, but the spoken word may be several screens further on.
   */
  let hasPlayedWhileHidden = isPlaying()

  function setOutOfBackground(): void {
    clearTimeout(settlingTimer)
    isOutOfBackground.value = true
    settlingTimer = setTimeout(() => (isOutOfBackground.value = false), SETTLING_TIME)
  }

  async function showSpokenWord(): Promise<void> {
    // A scroll that began in the background would now continue towards an old position.
    PublicationScrollLogicService.stopAnimateScroll(store)
    const word = await scrollToSpokenWord(store, router)
    setOutOfBackground()
    if (!word) return
    await store.dispatch('PlaybackStore/showScrubberByLocator', {
      bookId: getters['OpenParameterStore/getPublicationId'],
      InTextLocator: word.startLocator,
    })
  }

  /** Always shows the spoken word, because the scrubber was hidden when the application was paused. */
  async function handleAppReturn(): Promise<void> {
    const isIos = getters['ContextStore/isIos']
    if (isIos) updateTimeFromAudioElement(store)
    await showSpokenWord()
    if (isIos && isPlaying()) await store.dispatch('PlaybackStore/continue')
  }

  async function handlePageHidden(): Promise<void> {
    hasPlayedWhileHidden = isPlaying()
    if (getters['PlaybackStore/getIsTriggeredFromMeta']) await startNarrationInHiddenPage(store)
  }

  /** If the narration has not moved on, the text is still where the user has left it. */
  async function handlePageReturn(): Promise<void> {
    if (hasPlayedWhileHidden) await showSpokenWord()
  }

  // Changes when the phone application is paused or resumed.
  watch(
    () => getters['ContextStore/isAppInBackground'],
    (isInBackground) => (isInBackground ? store.dispatch('PlaybackStore/hideScrubber') : handleAppReturn()),
  )
  watch(isPlaying, (isNowPlaying) => {
    if (isNowPlaying) hasPlayedWhileHidden = true
  })
  // Changes when the browser's tab is hidden or visible again.
  watch(
    () => getters['ContextStore/isWebBackground'],
    (isHidden) => (isHidden ? handlePageHidden() : handlePageReturn()),
  )
  onScopeDispose(() => clearTimeout(settlingTimer))
  return readonly(isOutOfBackground)
}
