import { onScopeDispose, readonly, ref, watch, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { useAppStore } from '@/core/readerStore'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { scrollToSpokenWord } from '@/reader/following/scrollToSpokenWord'

const SETTLING_TIME = 3000

/** Keeps word and voice together while nobody looks. True for a moment after each return. */
export function useReturnFromBackground(): Readonly<Ref<boolean>> {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const isOutOfBackground = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  const getOpenId = (): string => getters['OpenParameterStore/getPublicationId']

  function startSettling(): void {
    clearTimeout(timer)
    isOutOfBackground.value = true
    timer = setTimeout(() => (isOutOfBackground.value = false), SETTLING_TIME)
  }

  async function showSpokenWord(): Promise<void> {
    // One that began in the background would go on now, from a place that is long past.
    PublicationScrollLogicService.stopAnimateScroll(store)
    const word = await scrollToSpokenWord(store, router)
    startSettling()
    if (!word) return
    await store.dispatch('PlaybackStore/showScrubberByLocator', {
      bookId: getOpenId(),
      InTextLocator: word.startLocator,
    })
  }

  /** That system goes on playing while the page sleeps. */
  function readTimeFromPage(): void {
    const playing = [...document.querySelectorAll('audio')].find(
      (audio) => !audio.paused && audio.currentTime > 0 && !audio.ended,
    )
    if (!playing) return
    store.commit('PlaybackStore/setIsPlaying', true)
    store.commit('PlaybackStore/setCurrentTime', playing.currentTime * 1000)
  }

  async function resumeApp(): Promise<void> {
    const isIos = getters['ContextStore/isIos']
    if (isIos) readTimeFromPage()
    await showSpokenWord()
    if (isIos && getters['PlaybackStore/isAudioPlaying']) await store.dispatch('PlaybackStore/continue')
  }

  /** A hidden page does not scroll smoothly: the start that was under way is made at once. */
  async function finishStartFromHeader(): Promise<void> {
    PublicationScrollLogicService.stopAnimateScroll(store)
    const paraId = getters['PublicationStore/getFirstAudioParagraph']()
    PublicationScrollLogicService.scrollImmediatelyToPara(store, paraId)
    if (getters['PlaybackStore/isAudioPlaying']) return
    await store.dispatch('PlaybackStore/playParagraph', { paraId })
    await store.dispatch('PlaybackStore/preloadAlignment', {
      paraId,
      bookId: getOpenId(),
      preloadCount: getters['PublicationStore/geTotalContentItemCount'],
    })
  }

  watch(
    () => getters['ContextStore/isAppInBackground'],
    (isInBackground) => (isInBackground ? store.dispatch('PlaybackStore/hideScrubber') : resumeApp()),
  )

  const isPlaying = (): boolean => getters['PlaybackStore/isAudioPlaying']
  /** Since the page was hidden. A headset may have paused the voice pages further on. */
  let hasSpoken = isPlaying()
  watch(isPlaying, (isNowPlaying) => {
    if (isNowPlaying) hasSpoken = true
  })
  watch(
    () => getters['ContextStore/isWebBackground'],
    async (isHidden) => {
      if (!isHidden) {
        if (hasSpoken) await showSpokenWord()
        return
      }
      hasSpoken = isPlaying()
      if (getters['PlaybackStore/getIsTriggeredFromMeta']) await finishStartFromHeader()
    },
  )
  return readonly(isOutOfBackground)
}
