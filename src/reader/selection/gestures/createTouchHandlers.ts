import {
  endSelection,
  extendSelection,
  selectWordAtPointer,
  type GestureContext,
} from '@/reader/selection/gestures/GestureContext'
import type { MouseOrTouchEvent } from '@/reader/selection/TextSelectionEngine'

export type PointerKind = 'touch' | 'pen'

const longPressDelays: Record<PointerKind, number> = { touch: 500, pen: 1300 }
const doubleTapWindows: Record<PointerKind, number> = { touch: 200, pen: 1100 }

/** A long press or a second tap selects the word under the finger; after a long press the finger selects on. */
export function createTouchHandlers(host: GestureContext) {
  const { store, engine } = host
  let longPress: ReturnType<typeof setTimeout> | undefined
  let doubleTap: ReturnType<typeof setTimeout> | undefined
  let isTap = false

  function endTapWindow(): void {
    clearTimeout(doubleTap)
    doubleTap = undefined
  }

  /** What has become another gesture ends as no tap. */
  function forgetTap(): void {
    clearTimeout(longPress)
    isTap = false
  }

  return {
    press(event: MouseOrTouchEvent, kind: PointerKind): void {
      if (host.isIgnored(event)) return
      engine.setStartPosition(event)
      if (engine.isActive) return
      forgetTap()
      if (doubleTap !== undefined) {
        endTapWindow()
        selectWordAtPointer(host, event)
        return
      }
      isTap = true
      doubleTap = setTimeout(() => {
        endTapWindow()
        void store.dispatch('ReadingSettingsStore/clearSelection', 0)
      }, doubleTapWindows[kind])
      host.report({ type: 'startSelection' })
      longPress = setTimeout(() => {
        isTap = false
        selectWordAtPointer(host, event)
      }, longPressDelays[kind])
    },
    async move(event: MouseOrTouchEvent): Promise<void> {
      forgetTap()
      // Once the browser scrolls by itself, it cannot be held any more.
      if (engine.isActive && event.cancelable) event.preventDefault()
      await extendSelection(host, event)
    },
    async release(event: MouseOrTouchEvent): Promise<void> {
      // No click follows from a finger that has selected.
      if (engine.isActive && event.cancelable) event.preventDefault()
      clearTimeout(longPress)
      const wasTap = isTap
      isTap = false
      if (wasTap) {
        engine.complete()
        engine.resetSelection()
      } else await endSelection(host)
    },
    stop(): void {
      forgetTap()
      endTapWindow()
    },
  }
}
