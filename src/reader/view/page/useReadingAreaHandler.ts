import { useRoute } from 'vue-router'
import { useAppStore } from '@/core/readerStore'
import { clearTextHighlight } from '@/reader/following/clearTextHighlight'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import type { ReadingAreaChange } from '@/reader/publication/events/ScrollEvent'
import { TextHighlight } from '@/reader/publication/TextHighlight'

/** Follows the reader's own scrolling. */
export function useReadingAreaHandler() {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()

  function isHighlightLeftBehind(): boolean {
    const highlight = getters['OpenParameterStore/getTextHighlight']
    if (!(highlight instanceof TextHighlight) || highlight.isEmpty || !highlight.selection) return false
    if (!getters['OpenParameterStore/isSamePublication'](route)) return false
    try {
      const passage = highlight.getRangeLocator(document, store)
      const { startLocator, endLocator } = passage
      if ([startLocator, endLocator].some(getters['ProgressStore/isInsideReadingArea'])) return false
      // A long passage goes beyond the screen on both sides.
      const area = getters['ProgressStore/getReadingArea']
      return !area || !passage.contains(area.startLocator)
    } catch {
      // The paragraph of a block may not be known yet.
      return false
    }
  }

  return ({ isScrolling, isMetaBlockInViewport, isTooFar }: ReadingAreaChange) => {
    if (isScrolling) store.commit('ContextStore/setIsScrolling', true)
    store.commit('ContextStore/setIsMetaBlockInViewport', isMetaBlockInViewport)
    if (isTooFar) store.commit('ContextStore/setIsScrolling', false)
    if (!getters['PlaybackStore/isAudioPlaying'] && getters['PublicationStore/isNeedReposition']) {
      void restoreScrubber(store)
    }
    const isSearchShown =
      getters['ContextStore/getIsFromSearchShown'] || getters['ContextStore/getIsBookSearchShown']
    if (isScrolling && !isSearchShown && isHighlightLeftBehind()) void clearTextHighlight(store)
  }
}
