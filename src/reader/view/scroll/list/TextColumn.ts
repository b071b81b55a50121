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
  /** Removes the padding above the first paragraph of the publication. Does nothing if this is not rendered. */
  removeTopPadding: () => void
  /** Returns the indexes in `items` of the first and last visible paragraph. */
  getVisibleRange: () => [first: number, last: number]
  /** Returns where the rendered text begins and ends, in px from the top of the scroll area. */
  getTextEdges: () => [top: number, bottom: number]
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
  let lineBreakKey = ''
  let haveLineBreaksChanged = false

  const estimatePaddingTop = (): number => windowPosition.startPosition * averageItemHeight

  const estimatePaddingBottom = (): number =>
    (windowPosition.totalItems - windowPosition.endPosition) * averageItemHeight

  function setPaddings(top: number, bottom = estimatePaddingBottom()): void {
    paddingTop = top
    container.style.paddingTop = `${top}px`
    container.style.paddingBottom = `${bottom}px`
  }

  /**
   * Returns the lower padding for a text that ends at `textEnd`. Usually, the column keeps its height, because the
   * browser paints all text again when the height of the page changes. If the padding would then be far from the
   * estimate, the estimate is used, and the height changes.
   */
  function choosePaddingBottom(textEnd: number): number {
    const estimate = estimatePaddingBottom()
    const current = columnHeight - textEnd
    const padding = current < estimate / 2 || current > estimate * 2 ? estimate : current
    columnHeight = textEnd + padding
    return padding
  }

  /** Returns where the visible text begins in the window, below the toolbar that covers the top of the scroll area. */
  const getVisibleTop = (): number => container.getBoundingClientRect().top + area.getScrollTop()

  /** Returns the index of the first item that ends below `y`. */
  const findItemBelow = (y: number): number =>
    binaryFindIndex(items, (item) => item.getBoundingClientRect().bottom > y)

  function getTextEdges(): [top: number, bottom: number] {
    const screenTop = area.getScreenTop()
    const top = (items[0]?.getBoundingClientRect().top ?? screenTop) - screenTop
    return [top, (items.at(-1)?.getBoundingClientRect().bottom ?? screenTop) - screenTop]
  }

  /** Returns where the rendered text ends, in px from the top of the column. */
  const getTextEnd = (): number =>
    (items.at(-1)?.getBoundingClientRect().bottom ?? 0) - container.getBoundingClientRect().top

  function updateAverageItemHeight(): void {
    const [top, bottom] = getTextEdges()
    // Paragraphs without loaded text have no height.
    const loadedCount = items.filter(({ offsetHeight }) => offsetHeight > 0).length
    if (loadedCount) averageItemHeight = Math.round((bottom - top) / loadedCount)
  }

  /** Returns the font and width of the text. While they stay the same, so do the line breaks. */
  const getLineBreakKey = (): string => `${getComputedStyle(container).font} ${container.clientWidth}`

  function updateItems(position: TextWindowPosition): void {
    windowPosition = position
    items = [...container.children].filter(
      (child): child is HTMLElement => child instanceof HTMLElement && child.classList.contains(itemClass),
    )
  }

  /**
   * Chooses the first paragraph with visible text as the anchor. `shift` is the distance in px by which the caller will
   * move the text up right afterwards. Measuring only after that would make the browser lay out the page once more.
   */
  function updateAnchor(shift = 0): void {
    const visibleTop = getVisibleTop()
    let index = findItemBelow(visibleTop + shift)
    const firstVisible = items[index]
    // If only a note after the text of this paragraph is visible, the next paragraph is the anchor.
    if (firstVisible && measureText(firstVisible).bottom - shift <= visibleTop && items[index + 1]) index += 1
    // If the user has scrolled past the rendered text, its last paragraph must stay in place.
    const item = items[index] ?? items.at(-1)
    anchor = undefined
    if (!item) return
    // While the book header is visible, there is no anchor: the header may push the text down.
    const isFirst = index === 0 && windowPosition.startPosition === 0
    if (isFirst && item.getBoundingClientRect().top - shift > visibleTop) return
    const text = measureText(item)
    const top = text.top - shift
    const hiddenShare = Math.min((visibleTop - top) / text.height, 1)
    anchor = { item, top: top - area.getScreenTop(), hiddenShare, scrollTop: area.getScrollTop() }
  }

  /** Returns by how many px the anchor has moved down, apart from scrolling. */
  function measureShift(): number {
    const oldLineBreakKey = lineBreakKey
    lineBreakKey = getLineBreakKey()
    const areLineBreaksNew = oldLineBreakKey !== lineBreakKey
    haveLineBreaksChanged ||= areLineBreaksNew
    if (!anchor?.item.isConnected) return 0
    const { top, height } = measureText(anchor.item)
    const expectedTop =
      areLineBreaksNew && anchor.hiddenShare > 0
        ? getVisibleTop() - anchor.hiddenShare * height
        : anchor.top + area.getScreenTop()
    const shift = top - expectedTop - (anchor.scrollTop - area.getScrollTop())
    return Math.abs(shift) < MIN_SHIFT ? 0 : shift
  }

  function keepTextInPlace(): void {
    const shift = measureShift()
    const newPaddingTop = paddingTop - shift
    if (newPaddingTop >= 0) {
      updateAnchor(shift)
      if (shift) setPaddings(newPaddingTop)
      return
    }
    // The padding is too small for the correction. It gets its estimated height, and the page scrolls by the
    // difference.
    const estimate = estimatePaddingTop()
    setPaddings(estimate)
    if (estimate - newPaddingTop >= 0.5) area.scrollTo(area.getScrollTop() + estimate - newPaddingTop)
    updateAnchor()
  }

  return {
    get items() {
      return items
    },
    scrollToTarget(position, getTop, fixedScrollTop) {
      updateItems(position)
      columnHeight = 0
      if (fixedScrollTop === undefined) {
        updateAverageItemHeight()
        setPaddings(estimatePaddingTop())
        area.scrollTo(getTop())
      } else if (position.startPosition > 0) {
        // The average height is not updated, because the scroll bar would then move while the user drags it.
        setPaddings(Math.max(fixedScrollTop - getTop() + paddingTop, 0))
      } else {
        // There is nothing above the first paragraphs that could fill the space, so they cannot be moved down.
        setPaddings(0)
        area.scrollTo(Math.min(area.getScrollTop(), getTop()))
      }
      lineBreakKey = getLineBreakKey()
      updateAnchor()
    },
    replaceItems(position) {
      updateItems(position)
      // If the page became too short, the browser would scroll up before anything can be measured.
      container.style.paddingBottom = '1000000px'
      const [oldPaddingTop, oldTextEnd] = [paddingTop, getTextEnd()]
      keepTextInPlace()
      setPaddings(paddingTop, choosePaddingBottom(oldTextEnd + paddingTop - oldPaddingTop))
    },
    keepTextInPlace,
    consumeLineBreakChange() {
      const result = haveLineBreaksChanged
      haveLineBreaksChanged = false
      return result
    },
    removeTopPadding() {
      if (windowPosition.startPosition > 0 || paddingTop === 0) return
      const top = area.getScrollTop() - paddingTop
      setPaddings(0)
      area.scrollTo(top)
      updateAnchor()
    },
    getVisibleRange() {
      const last = items.length - 1
      const below = findItemBelow(window.innerHeight)
      return [Math.min(findItemBelow(getVisibleTop()), last), Math.min(below, last)]
    },
    getTextEdges,
  }
}
