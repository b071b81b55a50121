import { watch, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { useAppStore } from '@/core/readerStore'
import type { SelectionCommands } from '@/reader/selection/useTextSelection'
import { deserialize } from '@/reader/text/LocatorModel'
import { clearTextHighlight } from '@/reader/following/clearTextHighlight'
import { PublicationScrollLogicService } from '@/reader/following/PublicationScrollLogicService'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import { useReturnFromBackground } from '@/reader/view/page/useReturnFromBackground'
import { useShortTaps } from '@/reader/view/page/useShortTaps'

/** Scrolls the text with the narration, and pauses the narration when the user scrolls away from the spoken word. */
export function useNarrationFollowing(
  root: Readonly<Ref<HTMLElement | null>>,
  selection: SelectionCommands,
): void {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const isPlaying = (): boolean => getters['PlaybackStore/isAudioPlaying']
  /** True for a few seconds after the return from the background, while the text scrolls to the spoken word. */
  const isOutOfBackground = useReturnFromBackground()

  /** Returns true in line-by-line mode if the narration plays, but the user has scrolled away from the spoken word. */
  function hasLeftSpokenWord(): boolean {
    const isPageByPage = getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
    const isInBackground =
      getters['ContextStore/isAppInBackground'] || getters['ContextStore/isWebBackground']
    const word = getters['PlaybackStore/getCurrentLocator']
    if (isPageByPage || isInBackground || !isPlaying() || !word) return false
    // The app may still be scrolling to the word.
    if (getters['ContextStore/isAndroid'] && isOutOfBackground.value) return false
    return !getters['ProgressStore/isInsideReadingArea'](deserialize(word))
  }

  // A tap on the text pauses the narration.
  useShortTaps(root, isPlaying, (event) => PublicationLogicService.shortTapHandler(store, event))

  watch(isPlaying, (isNowPlaying) => {
    // `isAudioStartPlaying` is true until `followNarration` has received the first word, to which the text does not
    // scroll. If the flag is still true from an earlier start, it is reset instead.
    const isStart = isNowPlaying && !getters['PublicationStore/getIsAudioStartPlaying']
    store.commit('PublicationStore/setIsAudioStartPlaying', isStart)
    if (!isNowPlaying) return
    // The user wants to listen now, so the reader removes what they have selected or searched before.
    selection.removeSelectionAndOverlays()
    void clearTextHighlight(store)
    if (getters['ContextStore/getIsBookSearchShown']) store.commit('ContextStore/setIsBookSearchShown', false)
  })

  // When the narration is paused, the text must not scroll on. Otherwise, the play button would also soon be disabled
  // until the scroll ends. This runs immediately (`flush: 'sync'`), so that it does not stop a scroll that begins after
  // the pause.
  watch(
    isPlaying,
    (isNowPlaying) => {
      if (!isNowPlaying) PublicationScrollLogicService.stopAnimateScroll(store)
    },
    { flush: 'sync' },
  )

  // Runs for every spoken word, and scrolls if necessary.
  watch(
    () => getters['PlaybackStore/getCurrentLocator'],
    (word, previousWord) =>
      PublicationScrollLogicService.applyScrollOnScrubberChange(
        store,
        router,
        word,
        previousWord,
        isOutOfBackground.value,
      ),
    // The scrubber must be rendered at the new word first.
    { flush: 'post' },
  )
  watch(
    () => getters['PlaybackStore/isDragging'](),
    (isDragging) => {
      // At present, nothing depends on this flag.
      if (isDragging) store.commit('PublicationStore/setSkipCurrentLocatorChange', true)
    },
  )
  // The narration stops while a compilation is edited. The excerpts can move in that time, so the scrubber is rendered
  // again afterwards.
  watch(
    () => getters['CompilationsStore/isEditMode'],
    (isEditMode) => store.dispatch(isEditMode ? 'PlaybackStore/pause' : 'PlaybackStore/rerenderScrubber'),
  )

  watch(
    () => getters['ProgressStore/getReadingArea'],
    (area, previousArea) => {
      if (!area) return
      const isFirstArea = !previousArea
      if (isFirstArea && !isPlaying()) void restoreScrubber(store)
      const hasMoved = !previousArea?.startLocator.equals(area.startLocator)
      // After a click on the play button in the book header, the text is still scrolling to the narration.
      const isScrollingToNarration = getters['PlaybackStore/getIsTriggeredFromMeta']
      if (hasMoved && !isScrollingToNarration && hasLeftSpokenWord()) {
        void store.dispatch('PlaybackStore/pause')
      }
    },
  )
}
