import {
  endSelection,
  extendSelection,
  selectWordAtPointer,
  type GestureContext,
  tryStartSelection,
  stopScrollAndNarration,
} from '@/reader/selection/gestures/GestureContext'

const PRESS_DELAY = 150
const START_DELAY = 50
/** In px: a hand does not keep quite still while it clicks. */
const CLICK_SIZE = 10

const isHeld = ({ button, buttons }: MouseEvent): boolean => button === 0 && buttons !== 0

const isDrag = (from: MouseEvent, to: MouseEvent): boolean =>
  Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) > CLICK_SIZE

/** A press that lasts becomes a selection; a double click selects a word. */
export function createMouseHandlers(host: GestureContext) {
  const { store, engine } = host
  let pressTimer: ReturnType<typeof setTimeout> | undefined
  let startTimer: ReturnType<typeof setTimeout> | undefined
  /** The press that is held and has not become a selection yet. */
  let pressed: MouseEvent | undefined
  /** How far the hand has drawn by then. */
  let drawn: MouseEvent | undefined

  const clearSelection = (): void => void store.dispatch('ReadingSettingsStore/clearSelection')

  /** False where nothing can be selected. */
  function start(): boolean {
    const press = pressed
    pressed = undefined
    if (!press || !tryStartSelection(host, press)) return false
    if (drawn) void extendSelection(host, drawn)
    return true
  }

  function settle(): void {
    host.report({ type: 'startSelection' })
    if (engine.isActive) return
    clearSelection()
    startTimer = setTimeout(start, START_DELAY)
  }

  function stop(): void {
    clearTimeout(pressTimer)
    clearTimeout(startTimer)
  }

  return {
    mousedown(event: MouseEvent): void {
      stop()
      if (host.isIgnored(event)) return
      engine.setStartPosition(event)
      pressed = event
      drawn = undefined
      pressTimer = setTimeout(settle, PRESS_DELAY)
    },
    async mousemove(event: MouseEvent): Promise<void> {
      if (!isHeld(event)) {
        pressed = undefined
        if (engine.isActive) engine.complete()
        return
      }
      if (!pressed && !engine.isActive) return
      drawn = event
      stopScrollAndNarration(host)
      await extendSelection(host, event)
    },
    async mouseup(): Promise<void> {
      // A quick hand lets go before its press counts.
      if (pressed && drawn && isDrag(pressed, drawn)) {
        stop()
        host.report({ type: 'startSelection' })
        if (!start()) clearSelection()
      }
      pressed = undefined
      if (engine.clickedOutsidePara) {
        engine.complete()
        return
      }
      if (engine.decoratedLocator) void store.dispatch('WikiStore/cancelAllRequests')
      await endSelection(host, true)
    },
    async dblclick(event: MouseEvent): Promise<void> {
      stop()
      if (engine.isActive || host.isIgnored(event)) return
      selectWordAtPointer(host, event)
      await endSelection(host)
    },
    stop,
  }
}
