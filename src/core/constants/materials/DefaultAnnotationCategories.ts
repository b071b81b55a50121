export const DefaultAnnotationCategories = {
  IMPORTANT: 'Important',
  CRITICAL: 'Critical',
  QUESTION: 'Question',
  DATE_OR_NAME: 'Date or name',
  VOCABULARY: 'Vocabulary',
} as const

export type DefaultAnnotationCategory =
  (typeof DefaultAnnotationCategories)[keyof typeof DefaultAnnotationCategories]
