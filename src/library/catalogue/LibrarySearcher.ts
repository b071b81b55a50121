import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

const isGiven = (value: unknown): boolean => value != null && value !== ''

/** What a search of the catalogue looks for. */
export class LibrarySearcher {
  /** The library view mode; it selects the kinds of publications and the way to search them. */
  readonly state: string = ''
  /** Empty for every language. */
  readonly lang: string = ''
  readonly term: string = ''
  readonly authorSlug: string = ''
  readonly category: string = ''
  readonly stateFilter: VisibilityStatus | '' = ''
  /** Recent, new and favourite books are searched among these ids only. */
  readonly allowBookList: readonly string[] = []
  readonly categories: readonly string[] | null = null
  readonly excludedCategories: readonly string[] | null = null
  /** Reading times in ms: from, and up to but not including. */
  readonly durations: readonly (readonly [number, number])[] | null = null
  /** Whole numbers, both included. */
  readonly difficultyRange: readonly [number, number] | null = null
  readonly collectionId: string = ''
  readonly genres: readonly string[] = []
  readonly isCollectionIncluded: boolean = false
  /** Whether a search of a book list finds books outside collections. */
  readonly isBooksIncluded: boolean = true
  readonly audio: boolean = false
  readonly withoutAudio: boolean = false
  /** Only what can be read without a network. */
  readonly offline: boolean = false

  constructor(values: SearcherValues = {}) {
    Object.assign(this, Object.fromEntries(Object.entries(values).filter(([, value]) => isGiven(value))))
  }

  toString(): string {
    const fields = Object.entries(this).map(([name, value]) => `${name}: "${value}", `)
    return `{${fields.join('')}}`
  }
}

/** Values for a searcher; a missing or empty one leaves the default. */
export type SearcherValues = { [Name in keyof LibrarySearcher]?: LibrarySearcher[Name] | null }
