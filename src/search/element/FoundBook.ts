import type { ListedCategory } from '@/search/SwFilterStore'
import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

/** A passage with the text that the search page shows. */
export interface PassageWithText extends SearchPassage {
  text: string
  /** The offsets of the matching words in `text`. */
  marks: [start: number, end: number][]
}

/** A book with passages that match the search. */
export interface FoundBook {
  publicationId: string
  slug: string
  title: string
  author: string
  category: string
  /** The number of matching passages in the book. */
  totalResults: number
  query: SearchQuery
  /** The passages that are loaded. The user can load more. */
  passages: PassageWithText[]
}

export interface LibrarySearchResult {
  /** The number of matching passages. */
  totalResults: number
  /** The number of books with matching passages. */
  books: number
  /** One page of these books. */
  results: FoundBook[]
  categories?: ListedCategory[]
}
