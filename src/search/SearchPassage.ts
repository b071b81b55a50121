/** What the reader highlights for a search. */
export interface SearchQuery {
  /** The words of the search text, simplified, for example without accents. */
  stems: string[]
  /** The matching words as they are written in this book. */
  standAloneWords: string[]
  quotes: string[]
}

/** A paragraph with words that match a search. */
export interface SearchPassage {
  docId: string
  publicationId: string
  slug: string
  paraId: string
  /**
   * The range from the first to the last matching word. "3.48.53" is in paragraph 3, from offset 48 to 53. White space
   * does not count.
   */
  locator: string
}
