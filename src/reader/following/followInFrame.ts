import type { AppStore } from '@/core/readerStore'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'

/** Below that, nothing is drawn anew. */
const LEAST_SHIFT = 1
/** For the band, which is higher than its line. */
const ROOM_ABOVE = 10

const getShift = (column: HTMLElement): number => parseFloat(column.style.top) || 0

/**
 * Moves the text up by so many px, or down. Where it cannot scroll that far, and must, the whole column leaves its
 * place in the frame; what it was shifted is taken back first.
 */
function moveText(column: HTMLElement, distance: number, isForced: boolean): void {
  const shift = getShift(column)
  const taken = Math.sign(distance) === Math.sign(shift) ? Math.min(Math.abs(distance), Math.abs(shift)) : 0
  const rest = distance - Math.sign(distance) * taken
  const { scrollTop } = column
  column.scrollTop += rest
  const missing = isForced ? rest - (column.scrollTop - scrollTop) : 0
  const newShift = shift - Math.sign(distance) * taken - missing
  if (Math.abs(newShift - shift) >= LEAST_SHIFT) column.style.top = `${newShift}px`
}

/** The column back to its place, where all of it can be reached by hand. */
export function restoreColumn(store: AppStore): void {
  const column = store.getters['PublicationStore/getScrollElement']()
  if (column && getShift(column)) column.style.top = ''
}

/**
 * Keeps the spoken word in sight where the text has a frame in a page that scrolls: of the frame, only what the
 * window shows counts. Line by line the words stay where the one before stood; a page is as large as that part.
 */
export function followInFrame(store: AppStore, word: string, previousWord?: string | null): void {
  const column = store.getters['PublicationStore/getScrollElement']()
  const current = new ScrubberLocatorStruct(store, word)
  const { top, bottom } = current.getVisibleArea()
  // Who looks at another part of the page finds the text as he has left it.
  if (!column || !current.element || bottom - top < current.getHeight()) return
  const isPageMode = store.getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']
  if (!current.isInsideViewPort()) {
    if (store.getters['ContextStore/getIsScrolling']) return
    moveText(column, current.rect.top - top - (isPageMode ? ROOM_ABOVE : (bottom - top) / 3), true)
  } else if (!isPageMode && previousWord) {
    const previous = new ScrubberLocatorStruct(store, previousWord)
    if (previous.element) moveText(column, current.getTop() - previous.getTop(), false)
  }
}
