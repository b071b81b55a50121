/** A position to which the list scrolls. The list scrolls once for each object, even if two have the same values. */
export interface ScrollTarget {
  /** Paragraph id, or a serialized range whose first line is shown at the top. */
  scrollParaId: string
  /** Position of the paragraph in the publication. */
  startIndex: number
  /** In px, added to the scroll position. */
  openOffset: number
  /** Serialized range that must be visible, too; empty if there is none. */
  requiredLocator: string
  /**
   * Whether the first paragraph of the book is shown at the top, and not the book header above it. True if the user has
   * chosen this paragraph, false if they have only opened the book.
   */
  skipsHeader: boolean
  /**
   * Set if the user has scrolled to this position, perhaps with the scroll bar. The scroll position then stays as it
   * is, and the text is moved there.
   */
  fixedScrollTop?: number
  /** Whether to scroll to the last line of the publication, even if the last paragraph is higher than the screen. */
  scrollsToEnd?: boolean
}
