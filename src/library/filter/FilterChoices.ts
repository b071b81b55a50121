import { DurationRanges } from '@/library/catalogue/DurationRanges'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'

export type DurationId = (typeof DurationRanges)[number][0]

/** What a reader has chosen in the filter of a page. */
export interface FilterChoices {
  term: string
  genres: string[]
  durations: DurationId[]
  /** The lowest and the highest level; nothing for all. */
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

export function toFilterChoices(searcher?: LibrarySearcher | null): FilterChoices {
  const { term = '', genres = [], durations, difficultyRange, audio, offline } = searcher ?? {}
  const isChosen = (from: number, to: number): boolean =>
    durations?.some(([start, end]) => start === from && end === to) ?? false
  return {
    term,
    genres: [...genres],
    durations: DurationRanges.flatMap(([id, from, to]) => (isChosen(from, to) ? id : [])),
    levelRange: difficultyRange ?? null,
    audio: audio ?? false,
    offline: offline ?? false,
  }
}

/** A range that begins or ends at a level which no book has says nothing; neither does one over all levels. */
export function findActiveLevelRange(
  levels: FilterChoices['levelRange'],
  allLevels: readonly number[],
): FilterChoices['levelRange'] {
  if (!levels?.every((level) => allLevels.includes(level))) return null
  return levels[0] === allLevels[0] && levels[1] === allLevels.at(-1) ? null : levels
}

export interface SearcherSettings {
  /** The searcher in force: what the filter has no control for stays as it is. */
  currentSearcher?: LibrarySearcher | null
  state: string
  lang: string
  scale: readonly number[]
  allowBookList: readonly string[]
}

export function createSearcher(choices: FilterChoices, settings: SearcherSettings): LibrarySearcher {
  const { currentSearcher: inForce, scale, ...fields } = settings
  const { term, genres, audio, offline } = choices
  const difficultyRange = findActiveLevelRange(choices.levelRange, scale)
  const durations = choices.durations.flatMap((id) =>
    DurationRanges.filter(([other]) => other === id).map(([, from, to]) => [from, to] as const),
  )
  return new LibrarySearcher({
    ...fields,
    term,
    genres,
    audio,
    offline,
    difficultyRange,
    durations,
    categories: inForce?.categories ?? [],
    authorSlug: inForce?.authorSlug,
    collectionId: inForce?.collectionId,
    // Whoever looks for something wants to see the books themselves.
    isCollectionIncluded: Boolean(
      term || audio || offline || genres.length || durations.length || difficultyRange,
    ),
  })
}
