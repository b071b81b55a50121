import { TooltipAlign, type TooltipAlignment } from '@/controls/menus/TooltipAlign'

type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

export interface TooltipGeometry {
  /** The element at which the tooltip points. */
  target: Box
  /** The size of the tooltip. */
  box: Pick<Box, 'width' | 'height'>
  align?: TooltipAlignment
  /** In px from the left edge of the window: the centre of the tooltip. 0 means the centre of the target. */
  xOffset: number
  /** In px: moves the tooltip down. */
  yOffset: number
  /** In px: an additional distance from the right edge of the window. */
  xOffsetBorder: number
  /** The left edge of the element that contains the tooltip. */
  parentLeft: number
  windowWidth: number
  /** The width that the tooltip can use: that of the text column in the reader, otherwise that of the window. */
  availableWidth: number
}

/** The distance between the tooltip and its target. */
const GAP = 16
/** The smallest distance between the tooltip and the edge of the window. */
const BORDER = 5
const ARROW_WIDTH = 35

const getCenterX = ({ target, xOffset }: Pick<TooltipGeometry, 'target' | 'xOffset'>): number =>
  xOffset || target.left + Math.round(target.width / 2)

function getTop({ target, box, align, yOffset }: TooltipGeometry): number {
  const top = yOffset + target.top
  if (align === TooltipAlign.BOTTOM) return top + target.height + GAP
  return align === TooltipAlign.TOP ? top - box.height - GAP : top
}

/**
 * Returns the position of a tooltip: next to its target, and inside the text column and the window. `right` is only set
 * if the tooltip is wider than the window. The tooltip then shrinks to fit between both edges.
 */
export function getTooltipPosition(geometry: TooltipGeometry): { left: number; top: number; right?: number } {
  const { box, parentLeft, windowWidth, availableWidth, xOffsetBorder } = geometry
  // The position is relative to the element that contains the tooltip, if there is one.
  let left = getCenterX(geometry) - Math.round(box.width / 2) - (parentLeft ? parentLeft + BORDER : 0)

  const overflow = left + box.width - availableWidth
  if (overflow > 0) left -= overflow + BORDER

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
