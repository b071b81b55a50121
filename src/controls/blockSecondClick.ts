import { isRepeatedClick } from '@/controls/isRepeatedClick'

/** What was closed by the first press of a double one leaves the second to whatever lies below: nobody means that. */
export function blockSecondClick(): void {
  const ending = new AbortController()
  const drop = (event: MouseEvent): void => {
    if (!isRepeatedClick(event)) return ending.abort()
    event.preventDefault()
    event.stopPropagation()
  }
  const options = { capture: true, signal: ending.signal }
  for (const type of ['mousedown', 'click', 'dblclick'] as const) window.addEventListener(type, drop, options)
}
