import { isRepeatedClick } from '@/controls/isRepeatedClick'

/**
 * Call this when a click closes something. If it turns out to be a double click, its second half would otherwise reach
 * the element that was below.
 */
export function blockSecondClick(): void {
  const listeners = new AbortController()
  const blockClick = (event: MouseEvent): void => {
    if (!isRepeatedClick(event)) return listeners.abort()
    event.preventDefault()
    event.stopPropagation()
  }
  const options = { capture: true, signal: listeners.signal }
  for (const type of ['mousedown', 'click', 'dblclick'] as const)
    window.addEventListener(type, blockClick, options)
}
