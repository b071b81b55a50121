import type { SelectionResult } from '@/reader/selection/selectionTypes'
import type { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The course of a selection. An end always has a range. */
export type SelectionEvent =
  | { type: 'startSelection' }
  | { type: 'processSelection'; data: TextSelectionEngine }
  | { type: 'endSelection'; data: SelectionResult & { locator: InTextRangeLocator } }
  | { type: 'selectionError'; data: unknown }
