import { DurationRanges } from '@/library/catalogue/DurationRanges'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'

export type DurationId = (typeof DurationRanges)[number]['id']

/** The lower and the upper limit of each duration, in ms. The upper limit is not included. */
const durationLimits = Object.fromEntries(
  DurationRanges.map(({ id, from, to }) => [id, [from, to]]),
) as Record<DurationId, [number, number]>

/** What the user has selected in the library filter. */
export interface FilterChoices {
  term: string
  genres: string[]
  durations: DurationId[]
  /** The lowest and the highest reading level, or null for all levels. */
  levelRange: readonly [number, number] | null
  audio: boolean
  offline: boolean
}

export const emptyChoices: Readonly<FilterChoices> = {
  term: '',
  genres: [],
  durations: [],
  levelRange: null,
  audio: false,
  offline: false,
}

/** Returns the choices in the filter that correspond to this searcher. */
export function toFilterChoices(searcher?: LibrarySearcher | null): FilterChoices {
  const { term = '', genres = [], durations, difficultyRange, audio, offline } = searcher ?? {}
  const isSelected = (range: { from: number; to: number }): boolean =>
    durations?.some(([from, to]) => from === range.from && to === range.to) ?? false
  return {
    term,
    genres: [...genres],
    durations: DurationRanges.filter(isSelected).map(({ id }) => id),
    levelRange: difficultyRange ?? null,
    audio: audio ?? false,
    offline: offline ?? false,
  }
}

/**
 * Returns the level range if it limits the search. Returns null if it includes all levels, or if it starts or ends at a
 * level that no book has.
 */
export function findActiveLevelRange(
  levelRange: FilterChoices['levelRange'],
  allLevels: readonly number[],
): FilterChoices['levelRange'] {
  if (!levelRange?.every((level) => allLevels.includes(level))) return null
  const [lowest, highest] = levelRange
  return lowest === allLevels[0] && highest === allLevels.at(-1) ? null : levelRange
}

export interface SearcherSettings {
  /**
   * The searcher before the change. Its categories, author and collection are copied to the new one, because the filter
   * has no fields for them.
   */
  currentSearcher?: LibrarySearcher | null
  state: string
  lang: string
  /** The levels of all books, in ascending order. */
  allLevels: readonly number[]
  allowBookList: readonly string[]
}

export function createSearcher(choices: FilterChoices, settings: SearcherSettings): LibrarySearcher {
  const { currentSearcher, allLevels, ...fields } = settings
  const { term, genres, durations, audio, offline } = choices
  const difficultyRange = findActiveLevelRange(choices.levelRange, allLevels)
  return new LibrarySearcher({
    ...fields,
    term,
    genres,
    audio,
    offline,
    difficultyRange,
    durations: durations.map((id) => durationLimits[id]),
    categories: currentSearcher?.categories ?? [],
    authorSlug: currentSearcher?.authorSlug,
    collectionId: currentSearcher?.collectionId,
    // If any filter is set, the books in collections are searched, too. Otherwise, only the collections are listed.
    isCollectionIncluded: Boolean(
      term || audio || offline || genres.length || durations.length || difficultyRange,
    ),
  })
}
