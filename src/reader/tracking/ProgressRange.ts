import { type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** A part of a paragraph that the user has read or heard. */
export interface ProgressRange {
  range: InTextRangeLocator
  type: 'reading' | 'audio'
  /** ISO 8601 timestamp. */
  date: string
  /** 0 until the range is added to the reading record. */
  wordsCount: number
  /** True if the user has reset their progress since then. The paragraph then no longer counts as read. */
  ignore?: boolean
}

export const createProgressRange = (
  start: InTextLocator,
  end: InTextLocator,
  type: ProgressRange['type'],
): ProgressRange => ({
  range: new InTextRangeLocator(start, end),
  type,
  date: new Date().toISOString(),
  wordsCount: 0,
})
