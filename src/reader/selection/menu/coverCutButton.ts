/** In px, as in `ContextMenu.css`. */
const ARROW_WIDTH = 24
/** In px. A button that is cut by less than this looks whole, because its label ends before its edge. */
const BUTTON_EDGE = 4

/**
 * Widens the arrow at the end of the selection menu, so that it covers a button that would be cut in half. After the
 * user has scrolled the menu, the arrow has its normal width.
 */
export function coverCutButton(menu: HTMLElement): void {
  const scroller = menu.querySelector('.slider-wrapper')
  const row = menu.querySelector('.slider')?.getBoundingClientRect()
  if (!scroller || !row) return
  const { direction, paddingInlineStart } = getComputedStyle(scroller)
  const visibleWidth = scroller.clientWidth - parseFloat(paddingInlineStart) - ARROW_WIDTH
  const buttonEnds = Array.from(menu.querySelectorAll('.slider button'), (button) => {
    const { left, right } = button.getBoundingClientRect()
    return direction === 'rtl' ? row.right - left : right - row.left
  })
  const lastWholeEnd = Math.max(0, ...buttonEnds.filter((end) => end <= visibleWidth + BUTTON_EDGE))
  const coveredWidth = scroller.scrollLeft ? 0 : Math.max(visibleWidth - lastWholeEnd, 0)
  menu.style.setProperty('--cut-button-width', `${coveredWidth}px`)
}
