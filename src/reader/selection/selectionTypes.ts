import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

export const SelectionModes = {
  /** The user selects text, starting at any word. */
  COMMON: 'common',
  /** The user moves one end of a selection by its handle. */
  BORDER: 'border',
} as const

export type SelectionMode = (typeof SelectionModes)[keyof typeof SelectionModes]

/** The end of the selection that follows the pointer. With "inline", only the first word is selected. */
export const SelectionDirections = {
  INLINE: 'inline',
  TOP: 'top',
  BOTTOM: 'bottom',
} as const

export type SelectionDirection = (typeof SelectionDirections)[keyof typeof SelectionDirections]

/** Properties of the user's device. */
export interface SelectionContext {
  hasTouchEvents?: boolean
  isIpad?: boolean
}

export interface SelectionResult {
  locator: InTextRangeLocator | null
  selectionMode: SelectionMode
}

/** Commands of the reader view to `TextSelection`. */
export const SelectionTasks = {
  /** The text is stable, so the handles can be prepared. */
  INIT: 'init',
  NONE: 'none',
  /** The user is selecting text. Nothing needs to be done. */
  PROCESS_SELECTION: 'processSelection',
  RESET_SELECTION: 'resetSelection',
} as const

export type SelectionTask = (typeof SelectionTasks)[keyof typeof SelectionTasks]
