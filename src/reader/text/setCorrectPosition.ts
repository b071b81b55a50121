/** In px. */
const MIN_POPUP_WIDTH = 300

/**
 * Places a popup below its anchor, or above it if there is no room below. `topOffset` is the space in px that stays
 * free at the top. Nothing uses this function at present.
 */
export function setCorrectPosition(
  container: Element,
  anchor: Element,
  popup: HTMLElement,
  topOffset: number,
): void {
  const { marginLeft, marginRight } = getComputedStyle(popup)
  const margin = parseFloat(marginLeft) || parseFloat(marginRight) || 0
  const area = container.getBoundingClientRect()
  const { top, bottom } = anchor.getBoundingClientRect()
  const { height } = popup.getBoundingClientRect()
  let marginTop = 0
  if (height <= area.height - bottom) marginTop = bottom - 2 * margin
  else if (height <= top - topOffset) marginTop = top - height - 2 * margin - topOffset
  if (area.top === 0) marginTop += topOffset
  const width = area.width - 2 * margin
  if (width < MIN_POPUP_WIDTH) popup.style.margin = `${marginTop}px 0 auto`
  else popup.style.marginTop = `${marginTop}px`
  popup.style.width = `${Math.max(width, MIN_POPUP_WIDTH)}px`
  popup.setAttribute('stylized', '')
}
