import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

export const SelectionModes = {
  /** The user selects text, starting at any word. */
  COMMON: 'common',
  /** The user moves one end of a selection by its handle. */
  BORDER: 'border',
} as const

export type SelectionMode = (typeof SelectionModes)[keyof typeof SelectionModes]

/** Which end of the selection follows the pointer. */
export const SelectionDirections = {
  /** No end has moved yet: only the word with which the selection started is selected. */
  INLINE: 'inline',
  /** The start of the selected text. */
  TOP: 'top',
  /** The end of the selected text. */
  BOTTOM: 'bottom',
} as const

export type SelectionDirection = (typeof SelectionDirections)[keyof typeof SelectionDirections]

/** Properties of the user's device. `TextSelectionEngine` only needs `isIpad`. */
export interface SelectionContext {
  hasTouchEvents?: boolean
  isIpad?: boolean
}

export interface SelectionResult {
  locator: InTextRangeLocator | null
  selectionMode: SelectionMode
}

/**
 * What `useTextSelection` passes to `TextSelection`. "init" and "resetSelection" are commands. `TextSelection` ignores
 * the other two: `useTextSelection` uses them to remember whether the user is selecting text.
 */
export const SelectionTasks = {
  /** Prepare the handles, because the text is stable now. */
  INIT: 'init',
  /** The user is not selecting text. */
  NONE: 'none',
  /** The user is selecting text. */
  PROCESS_SELECTION: 'processSelection',
  /** Remove the selection. */
  RESET_SELECTION: 'resetSelection',
} as const

export type SelectionTask = (typeof SelectionTasks)[keyof typeof SelectionTasks]
