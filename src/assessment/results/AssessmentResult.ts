/** What a test has found out, as it is sent. */
export interface UnsavedResult {
  /** Of the words, 1 to 14. */
  level: number
  /** 1 to 12, with the way to the next level behind the point; 12.9 is the top. */
  bookLevel: number
  /** How many words the reader probably knows. */
  masteryLevel: number
  /** Whether a level was passed. */
  completed: boolean
  /** False for a test that was left in the middle. */
  completedMandatoryQuestions: boolean
}

export interface AssessmentResult extends UnsavedResult {
  /** In ms since the epoch, set by the server. */
  passedAt: number
}

/** Empty for a reader without results. */
export type LatestResult = Partial<AssessmentResult>
