import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

/** What the application tells each part of the search. */
export interface SearchElementProps {
  /** Of the searched works. */
  language: string
  interfaceLanguage: string
  /** The edition. */
  profile: string
  environment: string
  fullAccess: boolean
}

/** A passage that is to be shown in the reader; one with `bookMeta` has its locator there. */
export interface SearchHit extends Omit<SearchPassage, 'locator'> {
  locator?: string
  bookMeta?: { title?: string; locator?: string }
}

export interface SearchWidgetEvent {
  type: 'getDocByDocId'
  data: { publication: SearchHit; locator: string; query: SearchQuery | null }
}

/** Its field is replaced to ask for one passage. */
export interface SearchManager {
  getDocByDocId: { docId?: string }
}

/** The place of a hit among the passages of its book. */
export interface SearchNavigationRecord {
  docId: string
  navigateIndex: number
  navigateList: unknown[]
  searchQuery: string
  totalResults: number
}

/** What the search page does for the search. */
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
