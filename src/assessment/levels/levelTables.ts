/**
 * The book levels to which each corpus level belongs. The words of the questions are divided into 14 corpus levels.
 * Each belongs to one or two of the 12 book levels. There is no level 0, so the first item of each table in this file
 * is not used.
 */
export const CorpusLevelBookLevels: readonly (readonly number[])[] = [
  [],
  [1],
  [1],
  [1],
  [2],
  [2],
  [3],
  [4],
  [5],
  [6],
  [7, 8],
  [9, 10],
  [11],
  [12],
  [12],
]

/** The number of questions to fetch for each corpus level. Book levels 7 to 10 use only five of the ten questions. */
export const CorpusLevelFetchAmounts = [0, 4, 3, 3, 5, 5, 10, 10, 10, 10, 10, 10, 10, 5, 5] as const

/** The number of questions of each book level. */
export const BookLevelQuestionCounts = [0, 10, 10, 10, 10, 10, 10, 5, 5, 5, 5, 10, 10] as const

export const MAX_BOOK_LEVEL = 12

/** The book level in the result of users who have passed the last level. */
export const HIGHEST_RESULT_LEVEL = MAX_BOOK_LEVEL + 0.9
