/** Who may join a study course, as its documents say it. */
export const StudyClassTypes = {
  INDEPENDENT_STUDY: 'Independent Study',
  PUBLIC: 'Public',
  MODERATED: 'Moderated',
  PRIVATE: 'Private',
  INSTITUTIONAL: 'Institutional',
} as const

export type StudyClassType = (typeof StudyClassTypes)[keyof typeof StudyClassTypes]
