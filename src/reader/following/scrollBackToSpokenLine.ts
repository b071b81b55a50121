import type { AppStore } from '@/core/readerStore'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { scrollBy, stopAnimateScroll } from '@/reader/publication/scrolling/scrollCommands'

/**
 * Scrolls the spoken line to the middle of the visible text if it is no longer visible. Called when the line breaks
 * have changed, for example after a change of the font size.
 */
export function scrollBackToSpokenLine(store: AppStore): void {
  const { getters } = store
  const word = getters['PlaybackStore/getCurrentLocator']
  // In preview mode, `followNarrationInPreview` scrolls to the next spoken word anyway.
  if (!word || !getters['PlaybackStore/isAudioPlaying'] || getters['OpenParameterStore/isPreviewMode']) return
  // A running scroll would end at the wrong position, because its target was calculated with the old line breaks.
  stopAnimateScroll(store)
  const line = new ScrubberLocatorStruct(store, word)
  if (!line.element || line.isInsideViewPort()) return
  const { top, bottom } = line.getVisibleArea()
  scrollBy(store, line.getTop() - Math.round((top + bottom) / 2))
}
