import { onBeforeUnmount, type Ref } from 'vue'

// After a swipe or a turn of the mouse wheel, the row can continue to move. Each "scroll" event restarts the wait.
const SNAP_AFTER_TOUCH_MS = 100
const SNAP_AFTER_SCROLL_MS = 300

interface RowMovementOptions {
  scroller: Readonly<Ref<HTMLElement | null>>
  /** Whether the row is aligned with an item after each movement. */
  shouldSnap: () => boolean
  snapToItem: () => unknown
}

/**
 * Lets the user drag the row of a `SlideGroup` with the mouse, and aligns it with an item after each drag, swipe or
 * scroll. Swiping needs no code here, because the browser itself scrolls the row.
 */
export function useRowMovement({ scroller, shouldSnap, snapToItem }: RowMovementOptions) {
  let isMouseDown = false
  let isTouching = false
  let hasDragged = false
  let lastX = 0
  let snapTimer: ReturnType<typeof setTimeout> | undefined

  function startDrag(event: MouseEvent): void {
    if (event.button !== 0) return
    event.preventDefault()
    hasDragged = false
    isMouseDown = true
    lastX = event.clientX
  }

  function dragRow({ clientX }: MouseEvent): void {
    // Browsers can send "mousemove" after "mousedown" although the pointer has not moved.
    if (!isMouseDown || clientX === lastX || !scroller.value) return
    scroller.value.scrollLeft += lastX - clientX
    lastX = clientX
    hasDragged = true
  }

  function endDrag(): void {
    if (isMouseDown && shouldSnap()) void snapToItem()
    isMouseDown = false
  }

  /** Releasing the mouse after a drag also sends "click", which must not open a link. */
  function preventClickAfterDrag(event: MouseEvent): void {
    // For a click that was caused by a key, `detail` is 0.
    const isMouseClick = event.detail > 0
    if (hasDragged && isMouseClick) event.preventDefault()
  }

  function snapAfter(delay: number): void {
    if (!shouldSnap()) return
    clearTimeout(snapTimer)
    snapTimer = setTimeout(snapToItem, delay)
  }

  function startTouch(): void {
    isTouching = true
  }

  function endTouch(): void {
    if (isTouching) snapAfter(SNAP_AFTER_TOUCH_MS)
    isTouching = false
  }

  /** Call this on each "scroll" event. The row is aligned after the last one. */
  function snapAfterScroll(): void {
    if (!isMouseDown && !isTouching) snapAfter(SNAP_AFTER_SCROLL_MS)
  }

  onBeforeUnmount(() => clearTimeout(snapTimer))
  return { startDrag, dragRow, endDrag, preventClickAfterDrag, startTouch, endTouch, snapAfterScroll }
}
