import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'
import type { ScrollArea } from '@/reader/view/scroll/list/ScrollArea'

/** Where the rendered paragraphs are in the publication, which has `totalItems`. `endPosition` is not included. */
export interface TextWindowPosition {
  startPosition: number
  endPosition: number
  totalItems: number
}

export interface TextColumn {
  /** Elements of the rendered paragraphs. */
  readonly items: readonly HTMLElement[]
  /**
   * Scrolls to a target. `position` describes the paragraphs that are now rendered, and `getTop` returns the scroll
   * position of the target. If `fixedScrollTop` is set, the page stays there, and the text is moved instead.
   */
  scrollToTarget: (position: TextWindowPosition, getTop: () => number, fixedScrollTop?: number) => void
  /** Must be called when paragraphs were added or removed. The visible text stays in place. */
  replaceItems: (position: TextWindowPosition) => void
  /** Must be called when heights may have changed. The visible text stays in place. */
  keepTextInPlace: () => void
  /** Returns whether the line breaks have changed since the last call, for example because of a new font size. */
  consumeLineBreakChange: () => boolean
  /**
   * Removes the padding above the first paragraph of the publication, which is left if heights were estimated too
   * large. Does nothing if this paragraph is not rendered. Must be called only when the user has stopped scrolling,
   * because it scrolls the page.
   */
  removeTopPadding: () => void
  /** Returns the indexes in `items` of the first and last visible paragraph. */
  getVisibleRange: () => { first: number; last: number }
  getTextEdges: () => TextEdges
}

/** Where the rendered text begins and ends, in px from the top of the scroll area. */
interface TextEdges {
  top: number
  bottom: number
}

/** A visible paragraph that must stay in place when heights change above it. */
interface ScrollAnchor {
  item: HTMLElement
  /** Distance of its text from the top of the scroll area, in px. */
  top: number
  /** The share of its text that is above the visible area. It replaces `top` if the line breaks have changed. */
  hiddenShare: number
  scrollTop: number
}

const DEFAULT_ITEM_HEIGHT = 300
/** In px. Smaller shifts are rounding errors, and correcting them would make the browser lay out the page again. */
const MIN_SHIFT = 0.1
const TEXT = '.book-content-item'

/** Measures only the text of a paragraph. Notes and exercises in the same item can appear at any time. */
const measureText = (item: HTMLElement): DOMRect => (item.querySelector(TEXT) ?? item).getBoundingClientRect()

/** Returns the current padding, or the estimated one if the two are far apart. */
const choosePadding = (current: number, estimate: number): number =>
  current < estimate / 2 || current > estimate * 2 ? estimate : current

/**
 * Keeps the visible text in place while paragraphs are added, removed or change their height. The paddings of the
 * container replace all paragraphs that are not rendered. When heights change above the visible text, the upper padding
 * is corrected. The page doesn't scroll for this, because that would interrupt a scroll of the user.
 */
export function createTextColumn(container: HTMLElement, area: ScrollArea, itemClass: string): TextColumn {
  let items: HTMLElement[] = []
  let windowPosition: TextWindowPosition = { startPosition: 0, endPosition: 0, totalItems: 0 }
  let averageItemHeight = DEFAULT_ITEM_HEIGHT
  let paddingTop = 0
  /** Height of the whole column, or 0 if it must be estimated again. */
  let columnHeight = 0
  let anchor: ScrollAnchor | undefined
  /** The font and width of the text. While they stay the same, so do the line breaks. */
  let lineBreakKey = ''
  let haveLineBreaksChanged = false

  function updateItems(position: TextWindowPosition): void {
    windowPosition = position
    items = [...container.children].filter(
      (child): child is HTMLElement => child instanceof HTMLElement && child.classList.contains(itemClass),
    )
  }

  const estimatePaddingTop = (): number => windowPosition.startPosition * averageItemHeight

  const estimatePaddingBottom = (): number =>
    (windowPosition.totalItems - windowPosition.endPosition) * averageItemHeight

  function setPaddings(top: number, bottom = estimatePaddingBottom()): void {
    paddingTop = top
    container.style.paddingTop = `${top}px`
    container.style.paddingBottom = `${bottom}px`
  }

  /**
   * Returns where the visible text begins in the window, below the toolbar that covers the top of the scroll area. That
   * is where the column begins while the page is not scrolled.
   */
  const getVisibleTop = (): number => container.getBoundingClientRect().top + area.getScrollTop()

  /** Returns the index of the first item that ends below `y`. */
  const findItemBelow = (y: number): number =>
    binaryFindIndex(items, (item) => item.getBoundingClientRect().bottom > y)

  function getVisibleRange(): { first: number; last: number } {
    const lastIndex = items.length - 1
    return {
      first: Math.min(findItemBelow(getVisibleTop()), lastIndex),
      last: Math.min(findItemBelow(window.innerHeight), lastIndex),
    }
  }

  function getTextEdges(): TextEdges {
    const screenTop = area.getScreenTop()
    return {
      top: (items[0]?.getBoundingClientRect().top ?? screenTop) - screenTop,
      bottom: (items.at(-1)?.getBoundingClientRect().bottom ?? screenTop) - screenTop,
    }
  }

  /** Returns where the rendered text ends, in px from the top of the column. */
  const getTextEnd = (): number =>
    (items.at(-1)?.getBoundingClientRect().bottom ?? 0) - container.getBoundingClientRect().top

  function updateAverageItemHeight(): void {
    const { top, bottom } = getTextEdges()
    // Paragraphs without loaded text have no height.
    const loadedCount = items.filter(({ offsetHeight }) => offsetHeight > 0).length
    if (loadedCount) averageItemHeight = Math.round((bottom - top) / loadedCount)
  }

  /** Returns whether the line breaks have changed since the last call. */
  function updateLineBreakKey(): boolean {
    const oldKey = lineBreakKey
    lineBreakKey = `${getComputedStyle(container).font} ${container.clientWidth}`
    return lineBreakKey !== oldKey
  }

  /** Returns the first paragraph with visible text. See `findAnchor` for `pendingShift`. */
  function findAnchorItem(visibleTop: number, pendingShift: number): HTMLElement | undefined {
    const index = findItemBelow(visibleTop + pendingShift)
    const item = items[index]
    // If the user has scrolled past the rendered text, its last paragraph must stay in place.
    if (!item) return items.at(-1)
    const isFirstParagraph = index === 0 && windowPosition.startPosition === 0
    // While the book header is visible, there is no anchor: the header may push the text down.
    if (isFirstParagraph && item.getBoundingClientRect().top - pendingShift > visibleTop) return undefined
    // If only a note after the text of this paragraph is visible, the next paragraph is the anchor.
    const isTextHidden = measureText(item).bottom - pendingShift <= visibleTop
    return isTextHidden ? (items[index + 1] ?? item) : item
  }

  /**
   * Returns the paragraph that must stay in place from now on. `pendingShift` is the distance in px by which the caller
   * will move the text up right afterwards. Measuring only after that would make the browser lay out the page once
   * more.
   */
  function findAnchor(pendingShift = 0): ScrollAnchor | undefined {
    const visibleTop = getVisibleTop()
    const item = findAnchorItem(visibleTop, pendingShift)
    if (!item) return undefined
    const text = measureText(item)
    const top = text.top - pendingShift
    const hiddenShare = Math.min((visibleTop - top) / text.height, 1)
    return { item, top: top - area.getScreenTop(), hiddenShare, scrollTop: area.getScrollTop() }
  }

  /** Returns by how many px the text of the anchor has moved down, apart from scrolling. */
  function measureShift(oldAnchor: ScrollAnchor, areLineBreaksNew: boolean): number {
    const { top, height } = measureText(oldAnchor.item)
    const expectedTop =
      areLineBreaksNew && oldAnchor.hiddenShare > 0
        ? getVisibleTop() - oldAnchor.hiddenShare * height
        : oldAnchor.top + area.getScreenTop()
    const shift = top - expectedTop - (oldAnchor.scrollTop - area.getScrollTop())
    return Math.abs(shift) < MIN_SHIFT ? 0 : shift
  }

  function keepTextInPlace(): void {
    const areLineBreaksNew = updateLineBreakKey()
    haveLineBreaksChanged ||= areLineBreaksNew
    const shift = anchor?.item.isConnected ? measureShift(anchor, areLineBreaksNew) : 0
    const newPaddingTop = paddingTop - shift
    if (newPaddingTop >= 0) {
      anchor = findAnchor(shift)
      if (shift) setPaddings(newPaddingTop)
      return
    }
    // The padding is too small for the correction. It gets its estimated height, and the page scrolls by the
    // difference.
    const estimatedPaddingTop = estimatePaddingTop()
    const addedHeight = estimatedPaddingTop - newPaddingTop
    setPaddings(estimatedPaddingTop)
    // A smaller correction is not visible, but would interrupt a scroll of the user.
    if (addedHeight >= 0.5) area.scrollTo(area.getScrollTop() + addedHeight)
    anchor = findAnchor()
  }

  function scrollToTarget(position: TextWindowPosition, getTop: () => number, fixedScrollTop?: number): void {
    updateItems(position)
    columnHeight = 0
    if (fixedScrollTop === undefined) {
      updateAverageItemHeight()
      setPaddings(estimatePaddingTop())
      area.scrollTo(getTop())
    } else if (position.startPosition > 0) {
      // Changes the padding, which is part of `getTop()`, so that the target is at the fixed scroll position. The
      // average height is not updated, because the scroll bar would then move while the user drags it.
      setPaddings(Math.max(fixedScrollTop - getTop() + paddingTop, 0))
    } else {
      // There is nothing above the first paragraphs that could fill the space, so they cannot be moved down.
      setPaddings(0)
      area.scrollTo(Math.min(area.getScrollTop(), getTop()))
    }
    updateLineBreakKey()
    anchor = findAnchor()
  }

  function replaceItems(position: TextWindowPosition): void {
    updateItems(position)
    // If the page became too short, the browser would scroll up before anything can be measured.
    container.style.paddingBottom = '1000000px'
    const oldPaddingTop = paddingTop
    const oldTextEnd = getTextEnd()
    keepTextInPlace()
    const textEnd = oldTextEnd + paddingTop - oldPaddingTop
    // Usually, the column keeps its height, because the browser paints all text again when the height of the page
    // changes.
    const paddingBottom = choosePadding(columnHeight - textEnd, estimatePaddingBottom())
    columnHeight = textEnd + paddingBottom
    setPaddings(paddingTop, paddingBottom)
  }

  function removeTopPadding(): void {
    if (windowPosition.startPosition > 0 || paddingTop === 0) return
    const top = area.getScrollTop() - paddingTop
    setPaddings(0)
    area.scrollTo(top)
    anchor = findAnchor()
  }

  return {
    get items() {
      return items
    },
    scrollToTarget,
    replaceItems,
    keepTextInPlace,
    consumeLineBreakChange() {
      const result = haveLineBreaksChanged
      haveLineBreaksChanged = false
      return result
    },
    removeTopPadding,
    getVisibleRange,
    getTextEdges,
  }
}
