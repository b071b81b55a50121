/** The types of the events that the components of the assessment emit. */
export const AssessmentEvents = {
  START_TEST: 'startTest',
  FINISH_ASSESSMENT: 'finishAssessment',
} as const
