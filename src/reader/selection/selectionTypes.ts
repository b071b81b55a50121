import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

export const SelectionModes = {
  /** Drawn from a press on the text. */
  COMMON: 'common',
  /** One end of a selection is moved by its handle. */
  BORDER: 'border',
} as const

export type SelectionMode = (typeof SelectionModes)[keyof typeof SelectionModes]

/** Which end of the selection is under the pointer; "inline" is the pressed word itself. */
export const SelectionDirections = {
  INLINE: 'inline',
  TOP: 'top',
  BOTTOM: 'bottom',
} as const

export type SelectionDirection = (typeof SelectionDirections)[keyof typeof SelectionDirections]

export interface SelectionContext {
  hasTouchEvents?: boolean
  isIpad?: boolean
}

export interface SelectionResult {
  locator: InTextRangeLocator | null
  selectionMode: SelectionMode
}

/** What the reader view asks of the text selection. */
export const SelectionTasks = {
  INIT: 'init',
  NONE: 'none',
  PROCESS_SELECTION: 'processSelection',
  RESET_SELECTION: 'resetSelection',
} as const

export type SelectionTask = (typeof SelectionTasks)[keyof typeof SelectionTasks]
