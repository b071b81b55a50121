import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

/** The properties of every search component. At present, the components only use `language`. */
export interface SearchElementProps {
  /** The language of the publications to search. */
  language: string
  interfaceLanguage: string
  /** The edition of the application. */
  profile: string
  environment: string
  /** False for guests. */
  fullAccess: boolean
}

/** A passage that the reader opens. If `bookMeta` is set, it contains the locator. */
export interface SearchHit extends Omit<SearchPassage, 'locator'> {
  locator?: string
  bookMeta?: { title?: string; locator?: string }
}

/** Emitted when the reader should open a passage. */
export interface SearchWidgetEvent {
  type: 'getDocByDocId'
  data: { publication: SearchHit; locator: string; query: SearchQuery | null }
}

/**
 * Lets the reader request a passage of the open book. Despite its name, `getDocByDocId` is not a function: the reader
 * replaces the object, the search notices this and emits a `SearchWidgetEvent` with the passage.
 */
export interface SearchManager {
  getDocByDocId: { docId?: string }
}

/** The search results in one book, through which the user can step in the reader. */
export interface SearchNavigationRecord {
  /** The id of the passage that is open. */
  docId: string
  /** Its index in `navigateList`. */
  navigateIndex: number
  /** The passages that are loaded. There can be more in `totalResults`. */
  navigateList: unknown[]
  searchQuery: string
  totalResults: number
}

/** Functions of the search page that the search results use. */
export interface SearchProvider {
  getCoverPath(publicationId: string): Promise<string | undefined>
  openPublication(
    hit: SearchHit,
    locator: string,
    query: SearchQuery,
    navigation: SearchNavigationRecord,
  ): Promise<void>
  getShortenLink(parts: {
    shouldGeneratePubLink?: boolean
    locator?: string
    bookId?: string
    sourceUrl?: string
  }): Promise<string | undefined>
}
