import type { TextColumn } from '@/reader/view/scroll/list/TextColumn'
import type { ScrollParams, TextEnd } from '@/reader/view/scroll/ScrollParams'

/** The properties of `VirtualScrollList` that are needed here. */
interface ListProps {
  startPosition: number
  endPosition: number
  totalItems: number
  startRenderCount: number
  /** The height of the window without the toolbars, in px. */
  viewPortHeight: number
}

/** `viewPortHeight` is multiplied by this to get about the height of the whole window, including the toolbars. */
const WINDOW_HEIGHT_FACTOR = 1.2

/**
 * Creates functions that check whether enough text is rendered around the visible paragraphs. They run for each scroll
 * event, and always use the current properties of the list.
 */
export function createRenderedTextChecks(list: Readonly<ListProps>, getColumn: () => TextColumn | undefined) {
  const isEndRendered = (end: TextEnd): boolean =>
    end === 'first' ? list.startPosition === 0 : list.endPosition >= list.totalItems

  /**
   * Returns whether the user has scrolled past all rendered paragraphs, so that the text begins below the lower edge of
   * the window, or ends above the upper edge.
   */
  function isTooFar(): boolean {
    const column = getColumn()
    if (!column?.items.length) return false
    const { top, bottom } = column.getTextEdges()
    const isTooFarUp = !isEndRendered('first') && top > Math.round(WINDOW_HEIGHT_FACTOR * list.viewPortHeight)
    const isTooFarDown = !isEndRendered('last') && bottom < 0
    return isTooFarUp || isTooFarDown
  }

  /** Returns whether less than one screen of rendered text is left in one direction. */
  function isTextRunningOut(): boolean {
    const column = getColumn()
    if (!column) return false
    const { top, bottom } = column.getTextEdges()
    const isRunningOutAbove = !isEndRendered('first') && top > -list.viewPortHeight
    const isRunningOutBelow = !isEndRendered('last') && bottom < 2 * list.viewPortHeight
    return isRunningOutAbove || isRunningOutBelow
  }

  /**
   * Returns the direction in which more paragraphs must be rendered, first the direction of the last scroll. `visible`
   * contains the indexes of the first and last visible paragraph among the rendered ones.
   */
  function findRenderDirection(
    visible: { first: number; last: number },
    renderedCount: number,
    lastDirection: 'U' | 'D',
  ): ScrollParams['renderDirection'] {
    const needsParagraphs = {
      U: !isEndRendered('first') && visible.first < list.startRenderCount,
      D: !isEndRendered('last') && renderedCount - 1 - visible.last < list.startRenderCount,
    }
    if (needsParagraphs[lastDirection]) return lastDirection
    const otherDirection = lastDirection === 'U' ? 'D' : 'U'
    return needsParagraphs[otherDirection] ? otherDirection : ''
  }

  return { isEndRendered, isTooFar, isTextRunningOut, findRenderDirection }
}
