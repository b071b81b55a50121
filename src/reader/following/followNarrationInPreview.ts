import type { AppStore } from '@/core/readerStore'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'

/** In px. Space above the spoken line at the top of the frame, because the scrubber is higher than the line. */
const ROOM_FOR_SCRUBBER = 10
/** In px. Smaller shifts of the text column are left out, because each one makes the browser update the layout. */
const MIN_SHIFT_CHANGE = 1

/** Returns how far `moveTextUp` has shifted the text column down in its frame, in px. Negative values mean up. */
const getColumnShift = (column: HTMLElement): number => parseFloat(column.style.top) || 0

/**
 * Scrolls the text up by `distance` px, or down if it is negative. At the start and end of the text, it may be
 * impossible to scroll this far. With `canShiftColumn`, the text column is then shifted in its frame by the remaining
 * distance.
 */
function moveTextUp(column: HTMLElement, distance: number, canShiftColumn: boolean): void {
  const shift = getColumnShift(column)
  // If the column was shifted in the other direction before, it first returns to its normal position.
  const returnDistance =
    Math.sign(distance) === Math.sign(shift)
      ? Math.sign(distance) * Math.min(Math.abs(distance), Math.abs(shift))
      : 0
  const scrollDistance = distance - returnDistance
  const { scrollTop } = column
  column.scrollTop += scrollDistance
  const remainingDistance = scrollDistance - (column.scrollTop - scrollTop)
  const newShift = shift - returnDistance - (canShiftColumn ? remainingDistance : 0)
  if (Math.abs(newShift - shift) >= MIN_SHIFT_CHANGE) column.style.top = `${newShift}px`
}

/** Moves the text column back to its normal position, so that the user can scroll to the whole text. */
export function resetColumnShift(store: AppStore): void {
  const column = store.getters['PublicationStore/getScrollElement']()
  if (column && getColumnShift(column)) column.style.top = ''
}

/**
 * Keeps the spoken word visible in a preview, which is a part of a book inside another page. Its text scrolls in a
 * frame, and the window may show only a part of this frame.
 *
 * In line-by-line mode, each spoken line moves to the height of the previous one. In page-by-page mode, the text only
 * moves when the spoken word is no longer visible.
 */
export function followNarrationInPreview(store: AppStore, word: string, previousWord?: string | null): void {
  const column = store.getters['PublicationStore/getScrollElement']()
  const current = new ScrubberLocatorStruct(store, word)
  const { top, bottom } = current.getVisibleArea()
  // If the visible part of the frame is too small for one line, the text does not move.
  if (!column || !current.element || bottom - top < current.getHeight()) return
  const isPageMode = store.getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
  if (!current.isInsideViewPort()) {
    if (store.getters['ContextStore/getIsScrolling']) return
    const spaceAbove = isPageMode ? ROOM_FOR_SCRUBBER : (bottom - top) / 3
    moveTextUp(column, current.rect.top - top - spaceAbove, true)
  } else if (!isPageMode && previousWord) {
    const previous = new ScrubberLocatorStruct(store, previousWord)
    if (previous.element) moveTextUp(column, current.getTop() - previous.getTop(), false)
  }
}
