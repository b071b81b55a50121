export const SyllabusItemTypes = {
  /** A book, or a study guide of a book. */
  BOOK: 'Book',
  SECTION: 'section item',
  VOCABULARY: 'vocabulary assessment item',
} as const

export type SyllabusItemType = (typeof SyllabusItemTypes)[keyof typeof SyllabusItemTypes]
