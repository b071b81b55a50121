/** The result of an assessment, as it is sent to the server. */
export interface UnsavedResult {
  /** The corpus level of the last questions, from 1 to 14. */
  level: number
  /** From 1 to 12. The decimals are the progress towards the next level. 12.9 means that the last level was passed. */
  bookLevel: number
  /** The estimated number of words that the user knows. */
  masteryLevel: number
  /** Whether the user has passed a book level. */
  completed: boolean
  /** False if the user has left the assessment before the end of a book level. */
  completedMandatoryQuestions: boolean
}

/** A result that the server has saved. */
export interface AssessmentResult extends UnsavedResult {
  /** In ms since the epoch, set by the server. */
  passedAt: number
}

/** The user's latest result. Empty if they have none. */
export type LatestResult = Partial<AssessmentResult>
