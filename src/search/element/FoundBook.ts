import type { ListedCategory } from '@/search/SwFilterStore'
import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

export interface PassageWithText extends SearchPassage {
  text: string
  /** Offsets of the found words in the text. */
  marks: [start: number, end: number][]
}

export interface FoundBook {
  publicationId: string
  slug: string
  title: string
  author: string
  category: string
  totalResults: number
  query: SearchQuery
  /** The first ones; the others are asked for when somebody wants to see them. */
  passages: PassageWithText[]
}

export interface LibrarySearchResult {
  totalResults: number
  books: number
  results: FoundBook[]
  categories: ListedCategory[]
}
