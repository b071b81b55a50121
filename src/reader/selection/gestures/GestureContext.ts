import type { RootStore } from '@/core/readerStore'
import { stopAnimateScroll } from '@/reader/publication/scrolling/scrollCommands'
import type { EdgeScroll } from '@/reader/selection/gestures/createEdgeScroll'
import type { SelectionEvent } from '@/reader/selection/SelectionEvent'
import {
  type MouseOrTouchEvent,
  type TextSelectionEngine,
  UNSELECTABLE_ELEMENTS,
} from '@/reader/selection/TextSelectionEngine'

/** What the event handlers for mouse, touch, pen and keyboard work with. */
export interface GestureContext {
  store: RootStore
  engine: TextSelectionEngine
  edgeScroll: EdgeScroll
  /** Whether no selection can start at the target of this event, for example in a footnote. */
  isIgnored(event: Event): boolean
  /** Passes an event on to the reader view. */
  report(event: SelectionEvent): void
}

/** Starts a selection at the pointer. Returns false if nothing can be selected there. */
export function tryStartSelection({ engine }: GestureContext, event: MouseOrTouchEvent): boolean {
  try {
    engine.startSelection(event)
    return true
  } catch (error) {
    if ((error as Error).message === UNSELECTABLE_ELEMENTS) return false
    throw error
  }
}

/** Starts a selection with the word under the pointer. */
export function selectWordAtPointer(context: GestureContext, event: MouseOrTouchEvent): void {
  stopScrollAndNarration(context)
  if (tryStartSelection(context, event)) context.engine.addHighlightByEvent(event)
}

/** If the text is scrolling by itself, stops it and pauses the narration, which would make the text scroll again. */
export function stopScrollAndNarration({ store }: GestureContext): void {
  if (!store.getters['PublicationStore/getAnimateScroll']) return
  void store.dispatch('PlaybackStore/pause')
  stopAnimateScroll(store)
}

/** Moves the end of the selection to the pointer, and scrolls if the pointer is at the edge of the text. */
export async function extendSelection(context: GestureContext, event: MouseOrTouchEvent): Promise<void> {
  const { engine, edgeScroll, report } = context
  if (!engine.isActive) return
  engine.addHighlightByEvent(event)
  report({ type: 'processSelection', data: engine })
  await edgeScroll.scrollAtEdge(event)
}

/**
 * Ends the selection and reports it. After a press between two paragraphs, the range can be collapsed: it contains no
 * word. Only the mouse reports such a range. The reader view then pauses the narration, as after each selection.
 */
export async function endSelection(
  context: GestureContext,
  { reportsCollapsed = false } = {},
): Promise<void> {
  const { engine, edgeScroll, report } = context
  await edgeScroll.scrollToHandle()
  const { locator, selectionMode } = engine.complete()
  if (!locator || (locator.isCollapsed() && !reportsCollapsed)) return
  report({ type: 'endSelection', data: { locator, selectionMode } })
}
