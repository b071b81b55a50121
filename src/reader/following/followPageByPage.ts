import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import { whenPainted } from '@/core/utilities/whenPainted'
import { getReadingViewportHeight, openParagraph, type WordChange } from '@/reader/following/lineHandlers'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { animatedScrollToDelta, withScrollingFlag } from '@/reader/publication/scrolling/scrollCommands'
import { readerViewport } from '@/reader/text/readerViewport'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
const RENDERED_PARAGRAPH_SELECTOR = `.${AppConstants.SCROLL_LIST_CLASS} > .${AppConstants.SCROLL_ITEM_CLASS}`

const getParagraphNumber = (word: ScrubberLocatorStruct): number =>
  word.getLocator().startLocator._paragraphNumber

/**
 * Returns true if the narration has left the visible text. Also returns true if the user has scrolled away from it, so
 * that the text returns to the spoken word.
 */
function shouldTurnPage(current: ScrubberLocatorStruct, previous: ScrubberLocatorStruct): boolean {
  if (previous.isInsideViewPort()) return !current.isInsideViewPort()
  const areBothBelow = !previous.isInsideBottomBorder() && !current.isInsideBottomBorder()
  const areBothAbove = !previous.isInsideTopBorder() && !current.isInsideTopBorder()
  return areBothBelow || areBothAbove
}

/** Returns false after the user has jumped to a distant position, until the paragraphs there are rendered. */
function isRenderedTextVisible(): boolean {
  const paragraphs = [...document.querySelectorAll(RENDERED_PARAGRAPH_SELECTOR)]
  const top = paragraphs[0]?.getBoundingClientRect().top ?? 0
  const bottom = paragraphs.at(-1)?.getBoundingClientRect().bottom ?? 0
  return top < innerHeight && bottom > 0
}

/** Returns how far to scroll so that the spoken line is at the top of the visible text, in px. */
function getDistanceToNextPage(
  store: AppStore,
  current: ScrubberLocatorStruct,
  previous: ScrubberLocatorStruct,
): number {
  const top = current.getTop()
  const isNextLine = current.getParaId() === previous.getParaId() && previous.isInsideViewPort()
  if (!isNextLine) return top - readerViewport.getTop()
  // Scrolls by the height of the visible text, minus the space below the spoken line. This line is then near the top of
  // the visible text, but not exactly at the top.
  const height = current.getHeight()
  const isLineInWindow = top < innerHeight - TOOLBAR_HEIGHT
  const spaceBelow = isLineInWindow ? innerHeight - top - height : height
  return getReadingViewportHeight(store) - spaceBelow
}

/** Scrolls to the next page if this is still necessary after the next paint. */
async function turnPage(change: WordChange): Promise<void> {
  const { store } = change
  // While the layout changes, the text can be in a wrong position for a moment. The spoken word then only seems to be
  // outside the screen, so it is measured again when the layout is complete.
  await whenPainted()
  const current = new ScrubberLocatorStruct(store, change.current.serializedLocator)
  const previous = new ScrubberLocatorStruct(store, change.previous.serializedLocator)
  if (store.getters['ContextStore/getIsScrolling'] || !shouldTurnPage(current, previous)) return
  const distance = getDistanceToNextPage(store, current, previous)
  const isFar = Math.abs(getParagraphNumber(current) - getParagraphNumber(previous)) > 1
  const duration = isFar ? AppConstants.NOT_AUDIO_CONTENT_SCROLL_SPEED : AppConstants.TEXT_SCROLL_SPEED
  await withScrollingFlag(store, () => animatedScrollToDelta(store, distance, duration))
}

/** Scrolls to the next page when the spoken word is no longer visible. */
export async function followPageByPage(change: WordChange): Promise<void> {
  const { store, current, previous } = change
  if (!current.element) {
    // The narration has skipped many paragraphs without audio, so the spoken word is not rendered yet. The text only
    // moves there if the previous word is visible. Otherwise the user has scrolled far away from the narration.
    if (previous.isInsideViewPort()) await openParagraph(change)
    return
  }
  const isScrolling = store.getters['ContextStore/getIsScrolling']
  if (!isScrolling && shouldTurnPage(current, previous) && isRenderedTextVisible()) await turnPage(change)
}
