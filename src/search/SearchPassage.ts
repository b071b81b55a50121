/** The searched words as they stand in one book: a reader marks whole words only. */
export interface SearchQuery {
  stems: string[]
  standAloneWords: string[]
  quotes: string[]
}

/** A paragraph in which a search has found something. */
export interface SearchPassage {
  docId: string
  publicationId: string
  slug: string
  paraId: string
  /** From the first to the last found word. */
  locator: string
}
