import type { RootStore } from '@/core/readerStore'
import { stopAnimateScroll } from '@/reader/publication/scrolling/scrollCommands'
import type { EdgeScroll } from '@/reader/selection/gestures/createEdgeScroll'
import type { SelectionEvent } from '@/reader/selection/SelectionEvent'
import {
  type MouseOrTouchEvent,
  type TextSelectionEngine,
  UNSELECTABLE_ELEMENTS,
} from '@/reader/selection/TextSelectionEngine'

/** What the gestures of mouse, finger and pen work with. */
export interface GestureContext {
  store: RootStore
  engine: TextSelectionEngine
  edgeScroll: EdgeScroll
  isIgnored(event: Event): boolean
  report(event: SelectionEvent): void
}

/** False where nothing can be selected. */
export function tryStartSelection({ engine }: GestureContext, event: MouseOrTouchEvent): boolean {
  try {
    engine.startSelection(event)
    return true
  } catch (error) {
    if ((error as Error).message === UNSELECTABLE_ELEMENTS) return false
    throw error
  }
}

/** Selects the word under the pointer. */
export function selectWordAtPointer(host: GestureContext, event: MouseOrTouchEvent): void {
  stopScrollAndNarration(host)
  if (tryStartSelection(host, event)) host.engine.addHighlightByEvent(event)
}

/** The text stands still under the hand. */
export function stopScrollAndNarration({ store }: GestureContext): void {
  if (!store.getters['PublicationStore/getAnimateScroll']) return
  void store.dispatch('PlaybackStore/pause')
  stopAnimateScroll(store)
}

/** The end of the selection follows the pointer. */
export async function extendSelection(host: GestureContext, event: MouseOrTouchEvent): Promise<void> {
  const { engine, edgeScroll, report } = host
  if (!engine.isActive) return
  engine.addHighlightByEvent(event)
  report({ type: 'processSelection', data: engine })
  await edgeScroll.scrollAtEdge(event)
}

export async function endSelection(host: GestureContext, takesCollapsed = false): Promise<void> {
  const { engine, edgeScroll, report } = host
  await edgeScroll.scrollToHandle()
  const { locator, selectionMode } = engine.complete()
  if (!locator || (locator.isCollapsed() && !takesCollapsed)) return
  report({ type: 'endSelection', data: { locator, selectionMode } })
}
