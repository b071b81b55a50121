import type { AddListener } from '@/reader/selection/gestures/createListenerAdder'
import { createMouseHandlers } from '@/reader/selection/gestures/createMouseHandlers'
import { createTouchHandlers } from '@/reader/selection/gestures/createTouchHandlers'
import type { GestureContext } from '@/reader/selection/gestures/GestureContext'

interface ListenerOptions {
  context: GestureContext
  /** The element whose text can be selected. */
  element: Element
  /** Removes all listeners. */
  signal: AbortSignal
  addListener: AddListener
}

type TouchEventHandlers = Record<string, (event: TouchEvent) => unknown>

/**
 * Handles the events of a finger whose element has left the page. The browser sends all events of a touch to the
 * element where it started. If this element was removed, because the text has scrolled or the old highlight was
 * cleared, the events no longer reach the listeners of its parents and of the document.
 */
function listenToRemovedTarget(
  { element, signal, addListener }: ListenerOptions,
  handlers: TouchEventHandlers,
): void {
  let touchController = new AbortController()
  signal.addEventListener('abort', () => touchController.abort())
  addListener(element, 'touchstart', ({ target }: TouchEvent) => {
    touchController.abort()
    touchController = new AbortController()
    if (!(target instanceof Element)) return
    for (const [type, handle] of Object.entries(handlers)) {
      const handleIfRemoved = (event: TouchEvent) => target.isConnected || handle(event)
      addListener(target, type, handleIfRemoved, touchController.signal)
    }
  })
}

function addTouchListeners(options: ListenerOptions): () => void {
  const { context, element, addListener } = options
  const { handlePress, handleMove, handleRelease, clearTimers } = createTouchHandlers(context)
  addListener(element, 'touchstart', (event: TouchEvent) => {
    // Two fingers zoom the page.
    if (event.touches.length > 1) clearTimers()
    else handlePress(event, 'touch')
  })
  addListener(element, 'touchmove', handleMove)
  addListener(document, 'touchend', handleRelease)
  addListener(document, 'touchcancel', handleRelease)
  listenToRemovedTarget(options, {
    touchmove: handleMove,
    touchend: handleRelease,
    touchcancel: handleRelease,
  })
  return clearTimers
}

const isTouchOrPen = ({ pointerType, isPrimary }: PointerEvent): boolean =>
  isPrimary && (pointerType === 'touch' || pointerType === 'pen')

/** For iPads, where a pen needs a longer press than a finger. Only pointer events distinguish the two. */
function addTouchAndPenListeners(options: ListenerOptions): () => void {
  const { context, element, addListener } = options
  const { handlePress, handleMove, handleRelease, clearTimers } = createTouchHandlers(context)
  const isSelecting = (): boolean => context.engine.isActive
  addListener(element, 'pointerdown', (event: PointerEvent) => {
    if (isTouchOrPen(event)) handlePress(event, event.pointerType === 'pen' ? 'pen' : 'touch')
  })
  // On the document, because the finger can be lifted over a toolbar, and the pressed element can have left the page.
  for (const type of ['pointerup', 'pointercancel']) {
    addListener(document, type, (event: PointerEvent) => isTouchOrPen(event) && handleRelease(event))
  }
  addListener(document, 'pointermove', (event: PointerEvent) => {
    // A finger that moves too early cancels the long press, so that it can scroll. A pen does not cancel it.
    if (isTouchOrPen(event) && (event.pointerType === 'touch' || isSelecting())) return handleMove(event)
  })
  // If the browser scrolled, it would send no more pointer events.
  const preventScroll = (event: Event): void => {
    if (isSelecting() && event.cancelable) event.preventDefault()
  }
  addListener(element, 'touchmove', preventScroll)
  listenToRemovedTarget(options, { touchmove: preventScroll })
  return clearTimers
}

/**
 * On phones and tablets, the browser also sends mouse events after those of a finger or pen. There, the mouse events
 * only count if they come from a mouse.
 */
function addMouseListeners(
  { context, element, signal, addListener }: ListenerOptions,
  isHandheld: boolean,
): () => void {
  const handlers = createMouseHandlers(context)
  let isMouse = !isHandheld
  if (isHandheld) {
    const updateIsMouse = ({ pointerType }: PointerEvent): void => {
      isMouse = pointerType === 'mouse'
    }
    document.addEventListener('pointerdown', updateIsMouse, { signal, capture: true })
  }
  const onlyFromMouse = (handle: (event: MouseEvent) => unknown) => (event: MouseEvent) =>
    isMouse && handle(event)
  addListener(element, 'mousedown', onlyFromMouse(handlers.mousedown))
  addListener(document, 'mouseup', onlyFromMouse(handlers.mouseup))
  // On the document, because a selection continues while the mouse is on a toolbar or outside the window.
  addListener(document, 'mousemove', onlyFromMouse(handlers.mousemove))
  addListener(element, 'dblclick', onlyFromMouse(handlers.dblclick))
  // While the text scrolls to the pointer, the wheel must not scroll it in another direction.
  addListener(document, 'wheel', (event) => context.edgeScroll.isScrolling() && event.preventDefault())
  return handlers.clearTimers
}

/** Lets the user select text with a finger, pen or mouse. Returns a function that clears the timers of the gestures. */
export function addPointerListeners(options: ListenerOptions & { hasTouchEvents: boolean }): () => void {
  const { hasTouchEvents } = options
  const { shouldAddPointerEvents } = options.context.engine
  const addFingerListeners = shouldAddPointerEvents ? addTouchAndPenListeners : addTouchListeners
  const clearFingerTimers = hasTouchEvents ? addFingerListeners(options) : undefined
  // A laptop with a touchscreen has touch events too, but its main pointer is fine.
  const isHandheld = hasTouchEvents && (shouldAddPointerEvents || !matchMedia('(pointer: fine)').matches)
  const clearMouseTimers = addMouseListeners(options, isHandheld)
  return () => {
    clearFingerTimers?.()
    clearMouseTimers()
  }
}
