import {
  BookLevelQuestionCounts,
  CorpusLevelBookLevels,
  MAX_BOOK_LEVEL,
  TOP_OF_SCALE,
} from '@/assessment/levels/levelTables'
import type { UnsavedResult } from '@/assessment/results/AssessmentResult'

const SHARE_TO_PASS = 0.8

/** How far a test has come: from level to level, until one is too hard. */
export interface AssessmentProgress {
  /** Of the words that are asked for. */
  readonly corpusLevel: number
  /** One above the last when that was passed. */
  readonly bookLevel: number
  readonly startBookLevel: number
  /** Both at this level of books. */
  readonly answers: number
  readonly correctAnswers: number
  readonly masteryLevel: number
  /** How the last answer has ended its level, if it did. */
  readonly outcome?: 'passed' | 'failed'
}

export const createProgress = (bookLevel = 1): AssessmentProgress => ({
  corpusLevel: CorpusLevelBookLevels.findIndex((bookLevels) => bookLevels.includes(bookLevel)),
  bookLevel,
  startBookLevel: bookLevel,
  answers: 0,
  correctAnswers: 0,
  masteryLevel: 0,
})

export const getDisplayedLevel = ({ bookLevel }: AssessmentProgress): number =>
  Math.min(bookLevel, MAX_BOOK_LEVEL)

export const getQuestionCount = (climb: AssessmentProgress): number =>
  BookLevelQuestionCounts[getDisplayedLevel(climb)] ?? 0

export const getPassMark = (climb: AssessmentProgress): number => SHARE_TO_PASS * getQuestionCount(climb)

export const isAssessmentOver = ({ outcome, bookLevel }: AssessmentProgress): boolean =>
  outcome === 'failed' || bookLevel > MAX_BOOK_LEVEL

export function addAnswer(climb: AssessmentProgress, isCorrect: boolean): AssessmentProgress {
  const answers = climb.answers + 1
  const correctAnswers = climb.correctAnswers + Number(isCorrect)
  const masteryLevel = 1000 * climb.bookLevel + 100 * correctAnswers
  if (correctAnswers >= getPassMark(climb)) {
    const next = { bookLevel: climb.bookLevel + 1, answers: 0, correctAnswers: 0 }
    return { ...climb, ...next, masteryLevel, outcome: 'passed' }
  }
  const outcome = answers === getQuestionCount(climb) ? 'failed' : undefined
  return { ...climb, answers, correctAnswers, masteryLevel, outcome }
}

/** Words of a level that serves two levels of books are asked for twice. */
export const getNextCorpusLevel = ({ corpusLevel, bookLevel }: AssessmentProgress): number =>
  CorpusLevelBookLevels[corpusLevel]?.[1] === bookLevel ? corpusLevel : corpusLevel + 1

/** The level with its progress towards the next one, in hundredths. */
export function calculateBookLevel(climb: AssessmentProgress): number {
  if (climb.bookLevel > MAX_BOOK_LEVEL) return TOP_OF_SCALE
  return climb.bookLevel + Math.floor((climb.correctAnswers / getPassMark(climb)) * 100) / 100
}

export const createResult = (
  climb: AssessmentProgress,
  flags: Pick<UnsavedResult, 'completed' | 'completedMandatoryQuestions'>,
): UnsavedResult => ({
  level: climb.corpusLevel,
  bookLevel: calculateBookLevel(climb),
  masteryLevel: climb.masteryLevel,
  ...flags,
})
