import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

const isSet = (value: unknown): boolean => value != null && value !== ''
const isActiveFilter = (value: unknown): boolean => (Array.isArray(value) ? value.length > 0 : Boolean(value))

/** The fields that determine which publications are searched. All others are filters that the user can set. */
const SCOPE_FIELDS = [
  'state',
  'lang',
  'allowBookList',
  'excludedCategories',
  'collectionId',
  'isCollectionIncluded',
  'isBooksIncluded',
]

/** The search term and the filters for a search of the catalogue. An empty value does not filter. */
export class LibrarySearcher {
  /** The library view mode. It determines which types of publications are searched, and how. */
  readonly state: string = ''
  /**
   * A language code. Without it, a search finds only publications that have no language. Favourites are an exception:
   * without a code, those of all languages are found.
   */
  readonly lang: string = ''
  /** The text that the user has entered. */
  readonly term: string = ''
  readonly authorSlug: string = ''
  /** The exact name of a category. */
  readonly category: string = ''
  /** The access status that the publications must have. */
  readonly stateFilter: VisibilityStatus | '' = ''
  /** The ids of the recent, new or favourite books, if only these are searched. */
  readonly allowBookList: readonly string[] = []
  /** Names of categories, as in the records ("Short Stories") or in URLs ("short-stories"). */
  readonly categories: readonly string[] | null = null
  readonly excludedCategories: readonly string[] | null = null
  /** Reading times in ms: minimum and maximum. The maximum is not included. */
  readonly durations: readonly (readonly [number, number])[] | null = null
  /** The lowest and highest difficulty, as whole numbers. Both are included. */
  readonly difficultyRange: readonly [number, number] | null = null
  readonly collectionId: string = ''
  /** Names of genres, as in the records or in URLs. */
  readonly genres: readonly string[] = []
  /** Whether the books in collections are searched, too. */
  readonly isCollectionIncluded: boolean = false
  /** Whether a search in the view mode "bookList" also finds books that are not in a collection. */
  readonly isBooksIncluded: boolean = true
  /** Whether to find only narrated publications. If `withoutAudio` is also true, all are found. */
  readonly audio: boolean = false
  readonly withoutAudio: boolean = false
  /** Whether to find only publications that are on the device. */
  readonly offline: boolean = false

  constructor(values: SearcherValues = {}) {
    Object.assign(this, Object.fromEntries(Object.entries(values).filter(([, value]) => isSet(value))))
  }

  /** Whether a search term or a filter can exclude some of the publications. */
  hasFilters(): boolean {
    return Object.entries(this).some(([name, value]) => !SCOPE_FIELDS.includes(name) && isActiveFilter(value))
  }

  toString(): string {
    const fields = Object.entries(this).map(([name, value]) => `${name}: "${value}", `)
    return `{${fields.join('')}}`
  }
}

/** The values for a new searcher. If one is missing or empty, the default is used. */
export type SearcherValues = { [Name in keyof LibrarySearcher]?: LibrarySearcher[Name] | null }
