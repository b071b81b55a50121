import {
  endSelection,
  extendSelection,
  type GestureContext,
  selectWordAtPointer,
  stopScrollAndNarration,
  tryStartSelection,
} from '@/reader/selection/gestures/GestureContext'

/** The time from a press until the old selection is cleared, in ms. */
const CLEAR_DELAY = 150
/** The time after that until the new selection starts, in ms. The reader view needs it to remove the old selection. */
const START_DELAY = 50
/** In px. A mouse can move this far during a click. */
const MAX_CLICK_MOVEMENT = 10

const isButtonHeld = ({ button, buttons }: MouseEvent): boolean => button === 0 && buttons !== 0

/** A press of the mouse button, until the button is released or the selection starts. */
interface Press {
  event: MouseEvent
  /** The last "mousemove" event since the press. */
  lastMove?: MouseEvent
}

const wasDragged = ({ event, lastMove }: Press): boolean =>
  lastMove !== undefined &&
  Math.hypot(lastMove.clientX - event.clientX, lastMove.clientY - event.clientY) > MAX_CLICK_MOVEMENT

/**
 * Returns mouse event handlers with which the user selects text by dragging, or a word by a double click.
 *
 * A press clears the old selection after a short delay, even if it is only a click. A new selection starts soon after
 * that if the user still holds the button, or earlier if they have dragged the mouse and released the button. The new
 * selection always starts at the word that was pressed.
 */
export function createMouseHandlers(context: GestureContext) {
  const { store, engine } = context
  /** Undefined after the release, and when the selection has started. */
  let press: Press | undefined
  let clearTimer: ReturnType<typeof setTimeout> | undefined
  let startTimer: ReturnType<typeof setTimeout> | undefined

  const clearSelection = (): void => void store.dispatch('ReadingSettingsStore/clearSelection')

  /** Starts the selection where the button was pressed. Returns false if it was released, or if there is no text. */
  function tryStartAtPress(): boolean {
    const startingPress = press
    press = undefined
    if (!startingPress || !tryStartSelection(context, startingPress.event)) return false
    if (startingPress.lastMove) void extendSelection(context, startingPress.lastMove)
    return true
  }

  function replaceSelection(): void {
    context.report({ type: 'startSelection' })
    // The old selection is not complete yet.
    if (engine.isActive) return
    clearSelection()
    startTimer = setTimeout(tryStartAtPress, START_DELAY)
  }

  function clearTimers(): void {
    clearTimeout(clearTimer)
    clearTimeout(startTimer)
  }

  return {
    mousedown(event: MouseEvent): void {
      clearTimers()
      if (context.isIgnored(event)) return
      engine.setStartPosition(event)
      press = { event }
      clearTimer = setTimeout(replaceSelection, CLEAR_DELAY)
    },
    async mousemove(event: MouseEvent): Promise<void> {
      if (!isButtonHeld(event)) {
        // If a selection is still active, the page has missed the "mouseup" event, for example outside the window.
        press = undefined
        if (engine.isActive) engine.complete()
        return
      }
      if (!press && !engine.isActive) return
      if (press) press.lastMove = event
      stopScrollAndNarration(context)
      await extendSelection(context, event)
    },
    async mouseup(): Promise<void> {
      // The user has dragged and released the mouse so quickly that the selection has not started yet.
      if (press && wasDragged(press)) {
        clearTimers()
        context.report({ type: 'startSelection' })
        // A new selection replaces the old one. Without a new one, the old one is cleared.
        if (!tryStartAtPress()) clearSelection()
      }
      press = undefined
      // The last attempt to select text began outside the text, so nothing is selected.
      if (engine.clickedOutsidePara) {
        engine.complete()
        return
      }
      // The definitions of the previous selection are no longer needed.
      if (engine.decoratedLocator) void store.dispatch('WikiStore/cancelAllRequests')
      // After a click, for example on the selection menu, this reports the old selection again.
      await endSelection(context, { reportsCollapsed: true })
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
