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

/** Keeps the text with the spoken word, and stops the voice when the reader has scrolled away from it. */
export function useNarrationFollowing(
  root: Readonly<Ref<HTMLElement | null>>,
  selection: SelectionCommands,
): void {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const isPlaying = (): boolean => getters['PlaybackStore/isAudioPlaying']
  const isOutOfBackground = useReturnFromBackground()
  useShortTaps(root, isPlaying, (event) => PublicationLogicService.shortTapHandler(store, event))

  watch(isPlaying, (isNowPlaying) => {
    const isStart = isNowPlaying && !getters['PublicationStore/getIsAudioStartPlaying']
    store.commit('PublicationStore/setIsAudioStartPlaying', isStart)
    if (!isNowPlaying) return
    selection.removeSelectionAndOverlays()
    void clearTextHighlight(store)
    if (getters['ContextStore/getIsBookSearchShown']) store.commit('ContextStore/setIsBookSearchShown', false)
  })

  // Whoever silences the voice stays where he is. A text that glides on would also keep him from the play button.
  watch(
    isPlaying,
    (isNowPlaying) => !isNowPlaying && PublicationScrollLogicService.stopAnimateScroll(store),
    {
      flush: 'sync',
    },
  )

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
    // The band comes first.
    { flush: 'post' },
  )
  watch(
    () => getters['PlaybackStore/isDragging'](),
    (isDragging) => {
      if (isDragging) store.commit('PublicationStore/setSkipCurrentLocatorChange', true)
    },
  )
  watch(
    () => getters['CompilationsStore/isEditMode'],
    (isEditMode) => store.dispatch(isEditMode ? 'PlaybackStore/pause' : 'PlaybackStore/rerenderScrubber'),
  )

  function isWordLeftBehind(): boolean {
    const word = getters['PlaybackStore/getCurrentLocator']
    const isWatched =
      !getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode'] &&
      isPlaying() &&
      !getters['ContextStore/isAppInBackground'] &&
      !getters['ContextStore/isWebBackground']
    if (!isWatched || !word || getters['ProgressStore/isInsideReadingArea'](deserialize(word))) return false
    return !(getters['ContextStore/isAndroid'] && isOutOfBackground.value)
  }

  watch(
    () => getters['ProgressStore/getReadingArea'],
    (area, previousArea) => {
      if (!area) return
      if (!previousArea && !isPlaying()) void restoreScrubber(store)
      const hasMoved = !previousArea?.startLocator.equals(area.startLocator)
      if (hasMoved && isWordLeftBehind() && !getters['PlaybackStore/getIsTriggeredFromMeta']) {
        void store.dispatch('PlaybackStore/pause')
      }
    },
  )
}
