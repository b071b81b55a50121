export const SyllabusItemTypes = {
  /** A study guide too, which stands for its book. */
  BOOK: 'Book',
  SECTION: 'section item',
  VOCABULARY: 'vocabulary assessment item',
} as const

export type SyllabusItemType = (typeof SyllabusItemTypes)[keyof typeof SyllabusItemTypes]
