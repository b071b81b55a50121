export const AssessmentEvents = {
  START_TEST: 'startTest',
  FINISH_ASSESSMENT: 'finishAssessment',
} as const
