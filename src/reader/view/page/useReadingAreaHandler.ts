import { useRoute } from 'vue-router'
import { useAppStore } from '@/core/readerStore'
import { clearTextHighlight } from '@/reader/following/clearTextHighlight'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import type { ReadingAreaChange } from '@/reader/publication/events/ScrollEvent'
import { TextHighlight } from '@/reader/publication/TextHighlight'

/** Returns a function that handles each change of the reading area, for example while the user scrolls. */
export function useReadingAreaHandler() {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()

  /** Whether the text has a highlight, for example from a link, and none of it is visible. */
  function isHighlightOutOfView(): boolean {
    const highlight = getters['OpenParameterStore/getTextHighlight']
    if (!(highlight instanceof TextHighlight) || highlight.isEmpty || !highlight.selection) return false
    if (!getters['OpenParameterStore/isSamePublication'](route)) return false
    try {
      const passage = highlight.getRangeLocator(document, store)
      const { startLocator, endLocator } = passage
      if ([startLocator, endLocator].some(getters['ProgressStore/isInsideReadingArea'])) return false
      // A long passage is still visible if it begins above the reading area and ends below it.
      const area = getters['ProgressStore/getReadingArea']
      return !area || !passage.contains(area.startLocator)
    } catch {
      // `getRangeLocator` throws if the content index is not loaded, or does not contain the highlighted paragraph.
      return false
    }
  }

  return ({ isScrolling, isMetaBlockInViewport, isTooFar }: ReadingAreaChange) => {
    // Beyond the rendered paragraphs, other text is loaded. That no longer counts as scrolling.
    if (isTooFar) store.commit('ContextStore/setIsScrolling', false)
    else if (isScrolling) store.commit('ContextStore/setIsScrolling', true)
    store.commit('ContextStore/setIsMetaBlockInViewport', isMetaBlockInViewport)
    // `isNeedReposition` is true if only an element of the page scrolls. The scrubber then does not move with the text.
    if (!getters['PlaybackStore/isAudioPlaying'] && getters['PublicationStore/isNeedReposition']) {
      void restoreScrubber(store)
    }
    const isSearchShown =
      getters['ContextStore/getIsFromSearchShown'] || getters['ContextStore/getIsBookSearchShown']
    if (isScrolling && !isSearchShown && isHighlightOutOfView()) void clearTextHighlight(store)
  }
}
