import { type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** One span that was read in silence or heard. */
export interface ProgressRange {
  range: InTextRangeLocator
  type: 'reading' | 'audio'
  /** ISO text. */
  date: string
  wordsCount: number
  /** Of progress that was reset: it no longer makes a paragraph count as read. */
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
