/** The first or the last paragraph of the publication. */
export type TextEnd = 'first' | 'last'

/** The state of the list after the user has scrolled. */
export interface ScrollParams {
  /** Whether the user has scrolled past all rendered paragraphs. */
  isTooFar: boolean
  /** Set if the user scrolls to an end of the text. This end must be shown even if the estimated height is wrong. */
  wantedEnd?: TextEnd
  /** Scroll position in px. */
  offset: number
  /** Estimated height of all paragraphs in px. */
  height: number
  /** Position in the publication of the first visible paragraph. */
  startIndex: number
  /** The direction in which too few rendered paragraphs are left: "U" for up, "D" for down. */
  renderDirection: 'U' | 'D' | ''
  /** Positions in the publication of the first and last rendered paragraph; -1 if there is none. */
  itemSlotPositions: { topItemSlotIndex: number; bottomItemSlotIndex: number }
}
