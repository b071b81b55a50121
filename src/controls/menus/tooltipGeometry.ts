import { TooltipAlign, type TooltipAlignment } from '@/controls/menus/TooltipAlign'

// All values are in px.
//
// Most tooltips are placed in the window. The selection menu is placed in the text column, because it scrolls with the
// text. For this, `parentLeft` is the left edge of the column, and `yOffset` contains the scroll position.

/** A rectangle in the window, as `getBoundingClientRect` returns it. */
type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

export interface TooltipGeometry {
  /** The element at which the tooltip points. */
  target: Box
  /** The size of the tooltip. */
  box: Pick<Box, 'width' | 'height'>
  align?: TooltipAlignment
  /** The centre of the tooltip, from the left edge of the window. 0 means the centre of the target. */
  xOffset: number
  /** Moves the tooltip down. */
  yOffset: number
  /** An additional distance from the right edge of the window. */
  xOffsetBorder: number
  /** The left edge of the element in which the tooltip is placed, or 0 for the window. */
  parentLeft: number
  windowWidth: number
  /** The width of the element in which the tooltip is placed, or of the window without its scroll bar. */
  availableWidth: number
}

/** The distance between the tooltip and its target. */
const GAP = 16
/** The smallest distance between the tooltip and the edge of the window. */
const BORDER = 5
const ARROW_WIDTH = 35

/** Returns the horizontal centre of the tooltip and its arrow, from the left edge of the window. */
const getCenterX = ({ target, xOffset }: Pick<TooltipGeometry, 'target' | 'xOffset'>): number =>
  xOffset || target.left + Math.round(target.width / 2)

function getTop({ target, box, align, yOffset }: TooltipGeometry): number {
  const top = yOffset + target.top
  if (align === TooltipAlign.BOTTOM) return top + target.height + GAP
  return align === TooltipAlign.TOP ? top - box.height - GAP : top
}

/**
 * Returns the position of a tooltip, relative to the element in which it is placed: next to its target, and inside this
 * element and the window. `right` is only set if the tooltip is wider than the window. The tooltip then shrinks to
 * fit between both edges.
 */
export function getTooltipPosition(geometry: TooltipGeometry): { left: number; top: number; right?: number } {
  const { box, parentLeft, windowWidth, availableWidth, xOffsetBorder } = geometry
  let left = getCenterX(geometry) - Math.round(box.width / 2) - (parentLeft ? parentLeft + BORDER : 0)

  const overflow = left + box.width - availableWidth
  if (overflow > 0) left -= overflow + BORDER

  // This applies only to a tooltip that is placed in the window, or in an element that is as wide. So here, `left` is
  // always the distance from the edge of the window. A tooltip that is too close to the right edge gets twice the usual
  // distance.
  const rightBorder = windowWidth - BORDER
  if (left + box.width > rightBorder) left = Math.round(rightBorder - box.width - BORDER - xOffsetBorder)
  left = Math.max(left, BORDER)

  return { left, top: getTop(geometry), ...(windowWidth < box.width && { right: left }) }
}

export interface ArrowGeometry extends Pick<
  TooltipGeometry,
  'target' | 'align' | 'xOffset' | 'yOffset' | 'parentLeft'
> {
  box: Box
}

/** Returns the CSS of the arrow that fills the gap between a tooltip and its target. */
export function getArrowStyle(geometry: ArrowGeometry): Record<string, string> {
  const { target, box, align, yOffset, parentLeft } = geometry
  const horizontal = {
    width: `${ARROW_WIDTH}px`,
    left: `${getCenterX(geometry) - parentLeft - Math.ceil(ARROW_WIDTH / 2)}px`,
  }
  if (align === TooltipAlign.BOTTOM) {
    const bottom = target.top + target.height
    return { ...horizontal, height: `${box.top - bottom + 1}px`, top: `${yOffset + bottom}px` }
  }
  if (align === TooltipAlign.TOP) {
    const height = target.top - box.top - box.height + 1
    return {
      ...horizontal,
      height: `${height}px`,
      top: `${yOffset + target.top - height}px`,
      transform: 'rotate(180deg)',
    }
  }
  return horizontal
}
