import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

/** The properties of every search component. */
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

/** A passage that the reader opens. If it has `bookMeta`, the locator is there. */
export interface SearchHit extends Omit<SearchPassage, 'locator'> {
  locator?: string
  bookMeta?: { title?: string; locator?: string }
}

/** Asks the page to open a passage in the reader. */
export interface SearchWidgetEvent {
  type: 'getDocByDocId'
  data: { publication: SearchHit; locator: string; query: SearchQuery | null }
}

/** Lets the page request a passage: it replaces `getDocByDocId`, and the search answers with a `SearchWidgetEvent`. */
export interface SearchManager {
  getDocByDocId: { docId?: string }
}

/** The index of an opened passage in the list of those that were found in the same book. */
export interface SearchNavigationRecord {
  docId: string
  navigateIndex: number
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
