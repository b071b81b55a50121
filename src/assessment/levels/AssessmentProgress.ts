import {
  BookLevelQuestionCounts,
  CorpusLevelBookLevels,
  MAX_BOOK_LEVEL,
  HIGHEST_RESULT_LEVEL,
} from '@/assessment/levels/levelTables'
import type { UnsavedResult } from '@/assessment/results/AssessmentResult'

/*
 * An assessment uses two kinds of levels:
 *
 * - Book levels, from 1 to 12, are what the user passes or fails. The result is a book level with decimals, which are
 *   the progress towards the next one.
 * - Corpus levels, from 1 to 14, are the difficulty of the words. The questions of a book level come from one to three
 *   corpus levels, the easiest first: see `levelTables.ts`.
 *
 * The mastery level is not a level, but an estimated number of words.
 */

/** The share of a book level's questions that must be answered correctly to pass it. */
const PASS_RATIO = 0.8

/**
 * The progress of an assessment. Users who pass a book level go on with the next one. The assessment ends when they
 * fail a level or pass the last one.
 */
export interface AssessmentProgress {
  /** The level of the words in the current questions. */
  readonly corpusLevel: number
  /** The level that the user tries to pass. Is 13 after the last level has been passed. */
  readonly bookLevel: number
  readonly startBookLevel: number
  /** The number of answers at this book level. */
  readonly answerCount: number
  /** The number of correct answers at this book level. */
  readonly correctAnswerCount: number
  /** The estimated number of words that the user knows. */
  readonly masteryLevel: number
  /** The outcome of the book level, if the last answer has ended it. */
  readonly outcome?: 'passed' | 'failed'
}

/** Returns the progress before the first question. It begins with the lowest corpus level of the book level. */
export const createProgress = (bookLevel = 1): AssessmentProgress => ({
  corpusLevel: CorpusLevelBookLevels.findIndex((bookLevels) => bookLevels.includes(bookLevel)),
  bookLevel,
  startBookLevel: bookLevel,
  answerCount: 0,
  correctAnswerCount: 0,
  masteryLevel: 0,
})

/** Returns the book level that is displayed. It stays at 12 after the last level has been passed. */
export const getDisplayedLevel = ({ bookLevel }: AssessmentProgress): number =>
  Math.min(bookLevel, MAX_BOOK_LEVEL)

/** Returns the number of questions of the current book level. */
export const getQuestionCount = (progress: AssessmentProgress): number =>
  BookLevelQuestionCounts[getDisplayedLevel(progress)] ?? 0

/** Returns the number of correct answers that are needed to pass the current book level. */
export const getPassMark = (progress: AssessmentProgress): number => PASS_RATIO * getQuestionCount(progress)

export const isAssessmentOver = ({ outcome, bookLevel }: AssessmentProgress): boolean =>
  outcome === 'failed' || bookLevel > MAX_BOOK_LEVEL

/** Returns the progress after another answer. */
export function addAnswer(progress: AssessmentProgress, isCorrect: boolean): AssessmentProgress {
  const answerCount = progress.answerCount + 1
  const correctAnswerCount = progress.correctAnswerCount + Number(isCorrect)
  // The estimate counts 1,000 words for each book level, and 100 for each correct answer at this level.
  const masteryLevel = 1000 * progress.bookLevel + 100 * correctAnswerCount
  if (correctAnswerCount >= getPassMark(progress)) {
    const next = { bookLevel: progress.bookLevel + 1, answerCount: 0, correctAnswerCount: 0 }
    return { ...progress, ...next, masteryLevel, outcome: 'passed' }
  }
  const outcome = answerCount === getQuestionCount(progress) ? 'failed' : undefined
  return { ...progress, answerCount, correctAnswerCount, masteryLevel, outcome }
}

/**
 * Returns the corpus level of the next questions, when those of the current one are answered or the user has passed a
 * book level. Usually, this is the following corpus level. But some corpus levels belong to two book levels: a user who
 * has just passed the first of them gets questions of the same corpus level again for the second.
 */
export function getNextCorpusLevel({ corpusLevel, bookLevel }: AssessmentProgress): number {
  const [, secondBookLevel] = CorpusLevelBookLevels[corpusLevel] ?? []
  return bookLevel === secondBookLevel ? corpusLevel : corpusLevel + 1
}

/** Returns the book level with the progress towards the next one as decimals, such as 6.87. */
export function calculateBookLevel(progress: AssessmentProgress): number {
  if (progress.bookLevel > MAX_BOOK_LEVEL) return HIGHEST_RESULT_LEVEL
  return progress.bookLevel + Math.floor((progress.correctAnswerCount / getPassMark(progress)) * 100) / 100
}

export const createResult = (
  progress: AssessmentProgress,
  flags: Pick<UnsavedResult, 'completed' | 'completedMandatoryQuestions'>,
): UnsavedResult => ({
  level: progress.corpusLevel,
  bookLevel: calculateBookLevel(progress),
  masteryLevel: progress.masteryLevel,
  ...flags,
})
