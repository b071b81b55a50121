import {
  endSelection,
  extendSelection,
  type GestureContext,
  selectWordAtPointer,
} from '@/reader/selection/gestures/GestureContext'
import type { MouseOrTouchEvent } from '@/reader/selection/TextSelectionEngine'

export type PointerKind = 'touch' | 'pen'

/** In ms. */
const longPressDelays: Record<PointerKind, number> = { touch: 500, pen: 1300 }
/** The longest time between the two taps of a double tap, in ms. */
const doubleTapWindows: Record<PointerKind, number> = { touch: 200, pen: 1100 }

/**
 * Returns event handlers for a finger or pen. A long press or a double tap selects a word. As long as the finger then
 * stays on the screen, it extends the selection. A single tap clears the selection.
 */
export function createTouchHandlers(context: GestureContext) {
  const { store, engine } = context
  let longPressTimer: ReturnType<typeof setTimeout> | undefined
  /** Set after a tap, as long as a second tap would make a double tap. */
  let doubleTapTimer: ReturnType<typeof setTimeout> | undefined
  /** True until the touch moves, becomes a long press or ends. */
  let isTap = false

  function endDoubleTapWindow(): void {
    clearTimeout(doubleTapTimer)
    doubleTapTimer = undefined
  }

  function cancelTap(): void {
    clearTimeout(longPressTimer)
    isTap = false
  }

  /** Handles a press that can still become a single tap, the first tap of a double tap, or a long press. */
  function startTap(event: MouseOrTouchEvent, kind: PointerKind): void {
    isTap = true
    doubleTapTimer = setTimeout(() => {
      endDoubleTapWindow()
      // There was no second tap. The old selection is cleared without a delay.
      void store.dispatch('ReadingSettingsStore/clearSelection', 0)
    }, doubleTapWindows[kind])
    context.report({ type: 'startSelection' })
    longPressTimer = setTimeout(() => {
      isTap = false
      selectWordAtPointer(context, event)
    }, longPressDelays[kind])
  }

  return {
    handlePress(event: MouseOrTouchEvent, kind: PointerKind): void {
      if (context.isIgnored(event)) return
      engine.setStartPosition(event)
      // The last selection is not complete yet.
      if (engine.isActive) return
      cancelTap()
      const isDoubleTap = doubleTapTimer !== undefined
      if (isDoubleTap) {
        endDoubleTapWindow()
        selectWordAtPointer(context, event)
      } else {
        startTap(event, kind)
      }
    },
    async handleMove(event: MouseOrTouchEvent): Promise<void> {
      cancelTap()
      // Keeps the browser from scrolling. Once it scrolls, the event can no longer be cancelled.
      if (engine.isActive && event.cancelable) event.preventDefault()
      await extendSelection(context, event)
    },
    async handleRelease(event: MouseOrTouchEvent): Promise<void> {
      // Prevents the click that would follow.
      if (engine.isActive && event.cancelable) event.preventDefault()
      clearTimeout(longPressTimer)
      const wasTap = isTap
      isTap = false
      if (wasTap) {
        engine.complete()
        engine.resetSelection()
      } else {
        await endSelection(context)
      }
    },
    clearTimers(): void {
      cancelTap()
      endDoubleTapWindow()
    },
  }
}
