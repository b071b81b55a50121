/** The words are sorted into 14 levels; each belongs to one or two of the 12 levels of books. */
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

/** How many questions are fetched for each level of words. */
export const CorpusLevelFetchAmounts = [0, 4, 3, 3, 5, 5, 10, 10, 10, 10, 10, 10, 10, 5, 5] as const

/** How many questions each level of books has. */
export const BookLevelQuestionCounts = [0, 10, 10, 10, 10, 10, 10, 5, 5, 5, 5, 10, 10] as const

export const MAX_BOOK_LEVEL = 12

/** For who has passed the last level. */
export const TOP_OF_SCALE = MAX_BOOK_LEVEL + 0.9
