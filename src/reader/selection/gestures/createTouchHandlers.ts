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
/**
 * The longest time between the two presses of a double tap, in ms. Must be shorter than a long press: when this time is
 * over, the old selection is cleared, and a new one must not have started yet.
 */
const doubleTapWindows: Record<PointerKind, number> = { touch: 200, pen: 1100 }

/**
 * Returns event handlers for a finger or pen. A long press or a double tap selects a word. As long as the finger then
 * stays on the screen, it extends the selection.
 *
 * Each press clears the old selection, even if the user then scrolls.
 */
export function createTouchHandlers(context: GestureContext) {
  const { store, engine } = context
  let longPressTimer: ReturnType<typeof setTimeout> | undefined
  /** Set from a press until it is too late for a double tap, even if the finger moves or stays on the screen. */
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

  /** Handles a press that can still become a tap, the first half of a double tap, a long press or a scroll. */
  function startFirstPress(event: MouseOrTouchEvent, kind: PointerKind): void {
    isTap = true
    doubleTapTimer = setTimeout(() => {
      endDoubleTapWindow()
      // Also closes the selection menu, without a delay.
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
      const isSelecting = engine.isActive
      if (context.isIgnored(event) || isSelecting) return
      engine.setStartPosition(event)
      cancelTap()
      const isDoubleTap = doubleTapTimer !== undefined
      if (isDoubleTap) {
        endDoubleTapWindow()
        selectWordAtPointer(context, event)
      } else {
        startFirstPress(event, kind)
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
      const wasTap = isTap
      cancelTap()
      if (wasTap) {
        // The highlight disappears now, and the selection menu when `doubleTapTimer` ends.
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
