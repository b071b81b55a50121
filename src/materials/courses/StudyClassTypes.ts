/** The types of study classes, which differ in who can join. These values are stored. */
export const StudyClassTypes = {
  INDEPENDENT_STUDY: 'Independent Study',
  PUBLIC: 'Public',
  MODERATED: 'Moderated',
  PRIVATE: 'Private',
  INSTITUTIONAL: 'Institutional',
} as const

export type StudyClassType = (typeof StudyClassTypes)[keyof typeof StudyClassTypes]
