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
