import type { SelectionResult } from '@/reader/selection/selectionTypes'
import type { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Emitted by `TextSelection` while the user selects text. */
export type SelectionEvent =
  /** The user has pressed the text. This can also be a tap, a click or the start of a scroll. */
  | { type: 'startSelection' }
  /** The user is selecting text. */
  | { type: 'processSelection'; data: TextSelectionEngine }
  /** Text is selected. After a click, for example on the selection menu, the same range is reported again. */
  | { type: 'endSelection'; data: SelectionResult & { locator: InTextRangeLocator } }
  | { type: 'selectionError'; data: unknown }
