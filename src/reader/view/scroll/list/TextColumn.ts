import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'
import type { ScrollArea } from '@/reader/view/scroll/list/ScrollArea'

/** The drawn paragraphs: positions in the publication, the end not included. */
export interface WindowPosition {
  startPosition: number
  endPosition: number
  totalItems: number
}

export interface TextColumn {
  /** Elements of the drawn paragraphs. */
  readonly items: readonly HTMLElement[]
  /** Goes to a place in newly drawn paragraphs; `offset` keeps the scroll position and moves the text instead. */
  scrollToTarget: (drawn: WindowPosition, findTop: () => number, offset?: number) => void
  /** Other paragraphs are drawn: what the reader sees stays where it is. */
  replaceItems: (drawn: WindowPosition) => void
  /** Whatever has changed its height meanwhile, what the reader sees stays where it is. */
  keepTextInPlace: () => void
  /** Tells once that all lines have been broken anew. */
  checkForNewLines: () => boolean
  /** Gives back the room that is left above the first paragraph. */
  removeRoomAbove: () => void
  /** Places in `items` of the first and the last one on the screen. */
  getVisibleRange: () => [first: number, last: number]
  /** Where the drawn text begins and ends, from the top of what scrolls. */
  getTextEdges: () => [top: number, bottom: number]
}

interface ScrollAnchor {
  item: HTMLElement
  /** From the top of what scrolls. */
  top: number
  /** How much of its text lies above the top of the screen; it counts when all lines have been broken anew. */
  share: number
  scrollTop: number
}

const DEFAULT_ITEM_HEIGHT = 300
/** In px. Anything less is a rounding, for which the page need not be laid out again. */
const LEAST_DISTANCE = 0.1
const TEXT = '.book-content-item'

/** Notes and exercises stand around it in the same item, and may come at any time. */
const measureText = (item: HTMLElement): DOMRect => (item.querySelector(TEXT) ?? item).getBoundingClientRect()

/**
 * Lays out the drawn paragraphs inside a container whose paddings stand in for all others. Whatever changes above the
 * reader's eyes is taken from the upper padding, so the page need not scroll, which would break a running scroll.
 */
export function createTextColumn(container: HTMLElement, area: ScrollArea, itemClass: string): TextColumn {
  let items: HTMLElement[] = []
  let drawn: WindowPosition = { startPosition: 0, endPosition: 0, totalItems: 0 }
  let itemHeight = DEFAULT_ITEM_HEIGHT
  let roomAbove = 0
  /** Of the whole column; 0 when it has to be estimated anew. */
  let height = 0
  let held: ScrollAnchor | undefined
  let lineLayout = ''
  let hasNewLines = false

  const estimateRoomBelow = (): number => (drawn.totalItems - drawn.endPosition) * itemHeight

  function setRoom(above: number, below = estimateRoomBelow()): void {
    roomAbove = above
    container.style.paddingTop = `${above}px`
    container.style.paddingBottom = `${below}px`
  }

  /**
   * The browser paints all text anew when the page has another height. So it keeps the one it has, until what is left
   * below would suit the paragraphs there no more.
   */
  function findRoomBelow(textEnd: number): number {
    const estimate = estimateRoomBelow()
    const left = height - textEnd
    const below = left < estimate / 2 || left > estimate * 2 ? estimate : left
    height = textEnd + below
    return below
  }

  /** Where text begins on the screen, below what floats over it. */
  const getTextTop = (): number => container.getBoundingClientRect().top + area.getScrollTop()

  const findItemBelow = (y: number): number =>
    binaryFindIndex(items, (item) => item.getBoundingClientRect().bottom > y)

  function getEdges(): [top: number, bottom: number] {
    const screenTop = area.getScreenTop()
    const top = (items[0]?.getBoundingClientRect().top ?? screenTop) - screenTop
    return [top, (items.at(-1)?.getBoundingClientRect().bottom ?? screenTop) - screenTop]
  }

  /** From the top of the column. */
  const getTextEnd = (): number =>
    (items.at(-1)?.getBoundingClientRect().bottom ?? 0) - container.getBoundingClientRect().top

  function estimateItemHeight(): void {
    const [top, bottom] = getEdges()
    // Text that has not come yet has no height.
    const textCount = items.filter(({ offsetHeight }) => offsetHeight > 0).length
    if (textCount) itemHeight = Math.round((bottom - top) / textCount)
  }

  const getLineLayout = (): string => `${getComputedStyle(container).font} ${container.clientWidth}`

  function takeItems(window: WindowPosition): void {
    drawn = window
    items = [...container.children].filter(
      (child): child is HTMLElement => child instanceof HTMLElement && child.classList.contains(itemClass),
    )
  }

  /** The text may be about to be lifted: asked only then where it stands, the browser would lay it out once more. */
  function hold(lifted = 0): void {
    const textTop = getTextTop()
    let index = findItemBelow(textTop + lifted)
    const lowest = items[index]
    // The first line that is read may be the next paragraph's.
    if (lowest && measureText(lowest).bottom - lifted <= textTop && items[index + 1]) index += 1
    // Who has come to the end of what is drawn holds on to it, else it would slip away from him.
    const item = items[index] ?? items.at(-1)
    held = undefined
    if (!item) return
    // The header above the first paragraph may grow downwards while it is read.
    const isFirst = index === 0 && drawn.startPosition === 0
    if (isFirst && item.getBoundingClientRect().top - lifted > textTop) return
    const text = measureText(item)
    const top = text.top - lifted
    const share = Math.min((textTop - top) / text.height, 1)
    held = { item, top: top - area.getScreenTop(), share, scrollTop: area.getScrollTop() }
  }

  /** How many px too low the text stands. */
  function measureFall(): number {
    const oldLayout = lineLayout
    lineLayout = getLineLayout()
    const isBrokenAnew = oldLayout !== lineLayout
    hasNewLines ||= isBrokenAnew
    if (!held?.item.isConnected) return 0
    const { top, height } = measureText(held.item)
    const wanted =
      isBrokenAnew && held.share > 0 ? getTextTop() - held.share * height : held.top + area.getScreenTop()
    const fall = top - wanted - (held.scrollTop - area.getScrollTop())
    return Math.abs(fall) < LEAST_DISTANCE ? 0 : fall
  }

  function keep(): void {
    const fall = measureFall()
    const left = roomAbove - fall
    if (left >= 0) {
      hold(fall)
      if (fall) setRoom(left)
      return
    }
    const above = drawn.startPosition * itemHeight
    setRoom(above)
    if (above - left >= 0.5) area.scrollTo(area.getScrollTop() + above - left)
    hold()
  }

  return {
    get items() {
      return items
    },
    scrollToTarget(window, findTop, offset) {
      takeItems(window)
      height = 0
      if (offset === undefined) {
        estimateItemHeight()
        setRoom(drawn.startPosition * itemHeight)
        area.scrollTo(findTop())
      } else if (drawn.startPosition > 0) {
        // Neither is the estimate made anew: it would pull the scroll bar from under the reader's hand.
        setRoom(Math.max(offset - findTop() + roomAbove, 0))
      } else {
        // The first paragraphs cannot come down to the reader.
        setRoom(0)
        area.scrollTo(Math.min(area.getScrollTop(), findTop()))
      }
      lineLayout = getLineLayout()
      hold()
    },
    replaceItems(window) {
      takeItems(window)
      // Without room below, the browser would scroll back before anything can be measured.
      container.style.paddingBottom = '1000000px'
      const [oldRoom, oldEnd] = [roomAbove, getTextEnd()]
      keep()
      setRoom(roomAbove, findRoomBelow(oldEnd + roomAbove - oldRoom))
    },
    keepTextInPlace: keep,
    checkForNewLines() {
      const isAnew = hasNewLines
      hasNewLines = false
      return isAnew
    },
    removeRoomAbove() {
      if (drawn.startPosition > 0 || roomAbove === 0) return
      const top = area.getScrollTop() - roomAbove
      setRoom(0)
      area.scrollTo(top)
      hold()
    },
    getVisibleRange() {
      const last = items.length - 1
      const below = findItemBelow(window.innerHeight)
      return [Math.min(findItemBelow(getTextTop()), last), Math.min(below, last)]
    },
    getTextEdges: getEdges,
  }
}
