/** Where a tile is shown. The letters are part of stored materials. */
export const MaterialPositions = {
  BEFORE_PARAGRAPH: 'A',
  AFTER_PARAGRAPH: 'B',
} as const

export type MaterialPosition = (typeof MaterialPositions)[keyof typeof MaterialPositions]
