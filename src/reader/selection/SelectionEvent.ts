import type { SelectionResult } from '@/reader/selection/selectionTypes'
import type { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Emitted by `TextSelection` while the user selects text. */
export type SelectionEvent =
  | { type: 'startSelection' }
  | { type: 'processSelection'; data: TextSelectionEngine }
  | { type: 'endSelection'; data: SelectionResult & { locator: InTextRangeLocator } }
  | { type: 'selectionError'; data: unknown }
