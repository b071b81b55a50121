import { TooltipAlign, type TooltipAlignment } from '@/controls/menus/TooltipAlign'

type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

export interface TooltipGeometry {
  target: Box
  box: Pick<Box, 'width' | 'height'>
  align?: TooltipAlignment
  /** The point to centre on, measured from the window's left edge; 0 is the middle of the target. */
  xOffset: number
  yOffset: number
  /** A further distance from the right edge of the window. */
  xOffsetBorder: number
  /** The left edge of the element that the tooltip sits in. */
  parentLeft: number
  windowWidth: number
  /** The width that the tooltip may use; the reader's column when there is one. */
  availableWidth: number
}

const GAP = 16
const BORDER = 5
const ARROW_WIDTH = 35

const centreOf = ({ target, xOffset }: Pick<TooltipGeometry, 'target' | 'xOffset'>): number =>
  xOffset || target.left + Math.round(target.width / 2)

function topOf({ target, box, align, yOffset }: TooltipGeometry): number {
  const top = yOffset + target.top
  if (align === TooltipAlign.BOTTOM) return top + target.height + GAP
  return align === TooltipAlign.TOP ? top - box.height - GAP : top
}

/** Where the box of a tooltip stands: at its target, and inside the window. */
export function getTooltipPosition(place: TooltipGeometry): { left: number; top: number; right?: number } {
  const { box, parentLeft, windowWidth, availableWidth, xOffsetBorder } = place
  let left = centreOf(place) - Math.round(box.width / 2) - (parentLeft ? parentLeft + BORDER : 0)

  const overflow = left + box.width - availableWidth
  if (overflow > 0) left -= overflow + BORDER
  if (left < 0) left = BORDER

  const rightBorder = windowWidth - BORDER
  if (left + box.width > rightBorder) left = Math.round(rightBorder - box.width - BORDER - xOffsetBorder)
  if (left < BORDER) left = BORDER

  return { left, top: topOf(place), ...(windowWidth < box.width && { right: left }) }
}

export interface ArrowGeometry extends Pick<
  TooltipGeometry,
  'target' | 'align' | 'xOffset' | 'yOffset' | 'parentLeft'
> {
  box: Box
}

/** The arrow fills the gap between a tooltip and its target. */
export function getArrowStyle(place: ArrowGeometry): Record<string, string> {
  const { target, box, align, yOffset, parentLeft } = place
  const across = {
    width: `${ARROW_WIDTH}px`,
    left: `${centreOf(place) - parentLeft - Math.ceil(ARROW_WIDTH / 2)}px`,
  }
  if (align === TooltipAlign.BOTTOM) {
    const bottom = target.top + target.height
    return { ...across, height: `${box.top - bottom + 1}px`, top: `${yOffset + bottom}px` }
  }
  if (align === TooltipAlign.TOP) {
    const height = target.top - box.top - box.height + 1
    return {
      ...across,
      height: `${height}px`,
      top: `${yOffset + target.top - height}px`,
      transform: 'rotate(180deg)',
    }
  }
  return across
}
