import {
  endSelection,
  extendSelection,
  type GestureContext,
  selectWordAtPointer,
  stopScrollAndNarration,
  tryStartSelection,
} from '@/reader/selection/gestures/GestureContext'

/** A button that is held for this time, in ms, clears the old selection. */
const PRESS_DELAY = 150
/** The time after that until the new selection starts, in ms. */
const START_DELAY = 50
/** In px. A mouse can move this far during a click. */
const MAX_CLICK_MOVEMENT = 10

const isButtonHeld = ({ button, buttons }: MouseEvent): boolean => button === 0 && buttons !== 0

const isDrag = (from: MouseEvent, to: MouseEvent): boolean =>
  Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) > MAX_CLICK_MOVEMENT

/** Returns mouse event handlers with which the user selects text by dragging, or a word by a double click. */
export function createMouseHandlers(context: GestureContext) {
  const { store, engine } = context
  let pressTimer: ReturnType<typeof setTimeout> | undefined
  let startTimer: ReturnType<typeof setTimeout> | undefined
  /** The "mousedown" event, until the button is released or the selection starts. */
  let pressEvent: MouseEvent | undefined
  /** The last "mousemove" event since `pressEvent`. */
  let moveEvent: MouseEvent | undefined

  const clearSelection = (): void => void store.dispatch('ReadingSettingsStore/clearSelection')

  /** Starts the selection where the button was pressed. Returns false if nothing can be selected there. */
  function tryStartAtPress(): boolean {
    const event = pressEvent
    pressEvent = undefined
    if (!event || !tryStartSelection(context, event)) return false
    if (moveEvent) void extendSelection(context, moveEvent)
    return true
  }

  function handleLongPress(): void {
    context.report({ type: 'startSelection' })
    if (engine.isActive) return
    clearSelection()
    startTimer = setTimeout(tryStartAtPress, START_DELAY)
  }

  function clearTimers(): void {
    clearTimeout(pressTimer)
    clearTimeout(startTimer)
  }

  return {
    mousedown(event: MouseEvent): void {
      clearTimers()
      if (context.isIgnored(event)) return
      engine.setStartPosition(event)
      pressEvent = event
      moveEvent = undefined
      pressTimer = setTimeout(handleLongPress, PRESS_DELAY)
    },
    async mousemove(event: MouseEvent): Promise<void> {
      if (!isButtonHeld(event)) {
        // If a selection is still active, the page has missed the "mouseup" event, for example outside the window.
        pressEvent = undefined
        if (engine.isActive) engine.complete()
        return
      }
      if (!pressEvent && !engine.isActive) return
      moveEvent = event
      stopScrollAndNarration(context)
      await extendSelection(context, event)
    },
    async mouseup(): Promise<void> {
      // The user has dragged and released the button before the delays were over.
      if (pressEvent && moveEvent && isDrag(pressEvent, moveEvent)) {
        clearTimers()
        context.report({ type: 'startSelection' })
        if (!tryStartAtPress()) clearSelection()
      }
      pressEvent = undefined
      if (engine.clickedOutsidePara) {
        engine.complete()
        return
      }
      if (engine.decoratedLocator) void store.dispatch('WikiStore/cancelAllRequests')
      await endSelection(context, true)
    },
    async dblclick(event: MouseEvent): Promise<void> {
      clearTimers()
      if (engine.isActive || context.isIgnored(event)) return
      selectWordAtPointer(context, event)
      await endSelection(context)
    },
    clearTimers,
  }
}
