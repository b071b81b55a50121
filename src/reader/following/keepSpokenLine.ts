import type { AppStore } from '@/core/readerStore'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { scrollBy, stopAnimateScroll } from '@/reader/publication/scrolling/scrollCommands'

/** All lines were broken anew: the one that is being read comes back before anybody misses it. */
export function keepSpokenLine(store: AppStore): void {
  const { getters } = store
  const word = getters['PlaybackStore/getCurrentLocator']
  // Around an excerpt each word looks after itself.
  if (!word || !getters['PlaybackStore/isAudioPlaying'] || getters['OpenParameterStore/isPreviewMode']) return
  // A page that is being turned was measured in the old lines.
  stopAnimateScroll(store)
  const line = new ScrubberLocatorStruct(store, word)
  if (!line.element || line.isInsideViewPort()) return
  const { top, bottom } = line.getVisibleArea()
  scrollBy(store, line.getTop() - Math.round((top + bottom) / 2))
}
