import {
  endSelection,
  growSelection,
  selectWord,
  type SelectionHost,
  startAt,
  stopReaderScroll,
} from '@/reader/selection/gestures/SelectionHost'

const PRESS_DELAY = 150
const START_DELAY = 50

const isHeld = ({ button, buttons }: MouseEvent): boolean => button === 0 && buttons !== 0

/** A press that lasts becomes a selection; a double click selects a word. */
export function createMouseGestures(host: SelectionHost) {
  const { store, engine, edgeScroll } = host
  let pressTimer: ReturnType<typeof setTimeout> | undefined
  let startTimer: ReturnType<typeof setTimeout> | undefined
  let isAfterDoubleClick = false

  const clearSelection = () => void store.dispatch('ReadingSettingsStore/clearSelection')

  function press(event: MouseEvent): void {
    const isPlain = !isAfterDoubleClick
    isAfterDoubleClick = false
    if (isPlain && host.isIgnored(event)) return
    if (isPlain) {
      engine.setStartPosition(event)
      host.report({ type: 'startSelection' })
      if (engine.isActive) return
      clearTimeout(startTimer)
      startTimer = setTimeout(() => startAt(host, event), START_DELAY)
    }
    clearSelection()
  }

  function stop(): void {
    clearTimeout(pressTimer)
    clearTimeout(startTimer)
  }

  return {
    mousedown(event: MouseEvent): void {
      clearTimeout(pressTimer)
      pressTimer = setTimeout(press, PRESS_DELAY, event)
    },
    async mousemove(event: MouseEvent): Promise<void> {
      if (!isHeld(event)) {
        if (engine.isActive) engine.complete()
        return
      }
      stopReaderScroll(host)
      if (engine.decoratedLocator) await edgeScroll.followPointer()
      growSelection(host, event)
    },
    async mouseup(): Promise<void> {
      await edgeScroll.revealHandle()
      if (engine.clickedOutsidePara) engine.complete()
      else {
        if (engine.decoratedLocator) void store.dispatch('WikiStore/cancelAllRequests')
        endSelection(host, true)
      }
    },
    dblclick(event: MouseEvent): void {
      stop()
      isAfterDoubleClick = true
      if (engine.isActive || engine.decoratedLocator || host.isIgnored(event)) return
      selectWord(host, event)
      endSelection(host)
    },
    stop,
  }
}
