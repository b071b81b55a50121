/** A place that the list goes to, once for each record. */
export interface ScrollTarget {
  /** Paragraph id, or the text form of a range whose first line is shown at the top. */
  scrollParaId: string
  /** Position of its paragraph in the publication. */
  startIndex: number
  /** In px, added to the scroll position. */
  openOffset: number
  /** Text form of a range that must be in view as well. */
  requiredLocator: string
  /** Whoever opens a book sees its header above the first paragraph; in the book he has asked for that paragraph. */
  skipsHeader: boolean
  /** The scroll position stays and the text comes to it: the reader holds the scroll bar. */
  fixedScrollTop?: number
  /** Whoever goes to the end sees the last line, also that of a long paragraph. */
  scrollsToEnd?: boolean
}
