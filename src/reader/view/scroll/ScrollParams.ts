export type TextEnd = 'first' | 'last'

/** Where the list stands after the reader has scrolled. */
export interface ScrollParams {
  /** The reader has left the drawn paragraphs behind. */
  isTooFar: boolean
  /** The paragraph that he wants to see, however far the estimated height is off. */
  wantedEnd?: TextEnd
  /** Scroll position, and the estimated height of all paragraphs. */
  offset: number
  height: number
  /** Position in the publication of the paragraph at the top of the screen. */
  startIndex: number
  /** Towards which end the drawn paragraphs run short: "U" up, "D" down. */
  renderDirection: 'U' | 'D' | ''
  /** Positions of the first and the last drawn paragraph, -1 without any. */
  itemSlotPositions: { topItemSlotIndex: number; bottomItemSlotIndex: number }
}
