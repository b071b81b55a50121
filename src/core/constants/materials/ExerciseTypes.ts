export const ExerciseTypes = {
  FLASHCARD: 'flashcard',
  QUIZ: 'quiz',
  VOCABULARY_ASSESSMENT: 'vocabularyAssessment',
  VOCABULARY: 'vocabulary',
} as const

export type ExerciseType = (typeof ExerciseTypes)[keyof typeof ExerciseTypes]
