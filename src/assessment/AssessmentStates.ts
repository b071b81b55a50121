/** The screens of the assessment. */
export const AssessmentStates = {
  WELCOME: 'welcome',
  USER_DATA_COLLECTION: 'userDataCollection',
  ASSESSMENT_INITIAL_INTRO: 'assessmentInitialIntro',
  ASSESSMENT_RETAKE_ALLOWED: 'assessmentRetakeAllowed',
  ASSESSMENT_RETAKE_NOT_ALLOWED: 'assessmentRetakeNotAllowed',
  ASSESSMENT_IN_PROCESS: 'assessmentInProcess',
  ASSESSMENT_COMPLETED_SUCCESSFULLY: 'assessmentCompletedSuccessfully',
  ASSESSMENT_COMPLETED_UNSUCCESSFULLY: 'assessmentCompletedUnsuccessfully',
  ASSESSMENT_INTERRUPTED: 'assessmentInterrupted',
  ASSESSMENT_MAX_BOOK_LEVEL_REACHED: 'assessmentMaxBookLevelReached',
  /** Not a screen, but the type of the event that a click on the button "Open library" emits. */
  OPEN_LIBRARY: 'openLibrary',
} as const

export type AssessmentState = (typeof AssessmentStates)[keyof typeof AssessmentStates]
