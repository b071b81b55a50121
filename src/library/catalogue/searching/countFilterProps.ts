import { DurationRanges } from '@/library/catalogue/DurationRanges'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import {
  createCategoriesFilter,
  createDifficultyFilter,
  createDurationsFilter,
  createGenresFilter,
} from '@/library/catalogue/searching/recordFilters'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

type Counts = Record<string, number>

/** The number of books for each choice in the library filter. */
export interface FilterCounters {
  languages: Counts
  audio: number
  offline: number
  difficulties: Counts
  categories: Counts
  durations: Counts
  genres: Counts
}

/**
 * The numbers for each part of the filter. A choice shows how many books match the other parts of the filter, so the genres,
 * for example, use `filterPropsWithoutGenres`.
 */
export interface FilterProps {
  filterProps: FilterCounters
  filterPropsWithoutGenres: FilterCounters
  filterPropsWithoutDifficulty: FilterCounters
  filterPropsWithoutCategories: FilterCounters
  filterPropsWithoutDurations: FilterCounters
}

/** Without a prototype, because a genre or category can be called "constructor". */
const createCounts = (): Counts => Object.create(null) as Counts

const createCounters = (): FilterCounters => ({
  languages: createCounts(),
  audio: 0,
  offline: 0,
  difficulties: createCounts(),
  categories: createCounts(),
  durations: createCounts(),
  genres: createCounts(),
})

const addCount = (counts: Counts, key: string | number, weight: number): void => {
  counts[key] = (counts[key] ?? 0) + weight
}

/**
 * The special categories. Their books are listed a second time under their own category, so only `categories` counts these
 * copies. "suggestedbook" is the name in the URL; records contain "SuggestedBook", so suggested books are always counted.
 */
const specialCategories = ['suggestedbook', 'recent', 'new', 'Collection']

/**
 * Returns a function that adds a record to the counters. On the page of a special category, `routeName` is its name, and its
 * books are counted completely.
 */
function createRecordCounter(
  routeName: string,
): (counters: FilterCounters, record: PublicationRecord) => void {
  const skippedCategories = new Set(specialCategories.filter((category) => category !== routeName))
  return (counters, record) => {
    const { category = '', difficulty = NaN, readingTime = NaN, genres = [] } = record
    // A collection only adds its category to the choices. Its items are counted themselves.
    const weight = record.type === 'Collection' ? 0 : 1
    addCount(counters.categories, category, weight)
    if (skippedCategories.has(category)) return
    if (!Number.isNaN(difficulty)) addCount(counters.difficulties, Math.trunc(difficulty), weight)
    const duration = DurationRanges.find(([, from, to]) => from <= readingTime && readingTime < to)
    if (duration) addCount(counters.durations, duration[0], weight)
    for (const genre of genres) addCount(counters.genres, genre, weight)
    if (record.audio) counters.audio += weight
    if (record.isContentDownloaded && record.isAudioDownloaded) counters.offline += weight
  }
}

/** Adds the counts for each key of `library`. */
const sumCounts = (library: Counts, parts: Counts[]): Counts => {
  const sums = createCounts()
  for (const key of Object.keys(library))
    sums[key] = parts.reduce((sum, counts) => sum + (counts[key] ?? 0), 0)
  return sums
}

/** Adds the counters. The choices are always those of the whole library, so some of them can be 0. */
const sumCounters = (library: FilterCounters, ...parts: FilterCounters[]): FilterCounters => ({
  languages: createCounts(),
  audio: parts.reduce((sum, { audio }) => sum + audio, 0),
  offline: parts.reduce((sum, { offline }) => sum + offline, 0),
  difficulties: sumCounts(
    library.difficulties,
    parts.map(({ difficulties }) => difficulties),
  ),
  categories: sumCounts(
    library.categories,
    parts.map(({ categories }) => categories),
  ),
  durations: sumCounts(
    library.durations,
    parts.map(({ durations }) => durations),
  ),
  genres: sumCounts(
    library.genres,
    parts.map(({ genres }) => genres),
  ),
})

/**
 * Counts the books for all parts of the filter. `candidates` are the results of a search without genres, difficulties,
 * categories and durations. Each candidate is checked only once: if exactly one filter excludes it, it counts for the numbers
 * without this filter.
 */
export function countFilterProps(
  library: readonly PublicationRecord[],
  candidates: readonly PublicationRecord[],
  searcher: LibrarySearcher,
  categoryRouteName = '',
): FilterProps {
  const countRecord = createRecordCounter(categoryRouteName)
  const all = createCounters()
  for (const record of library) countRecord(all, record)

  const matching = createCounters()
  const genres = { isMatch: createGenresFilter(searcher.genres), excluded: createCounters() }
  const difficulty = { isMatch: createDifficultyFilter(searcher.difficultyRange), excluded: createCounters() }
  const categories = { isMatch: createCategoriesFilter(searcher.categories), excluded: createCounters() }
  const durations = { isMatch: createDurationsFilter(searcher.durations), excluded: createCounters() }
  const filters = [genres, difficulty, categories, durations]
  for (const record of candidates) {
    const excludingFilters = filters.filter(({ isMatch }) => !isMatch(record))
    if (excludingFilters.length > 1) continue
    countRecord(excludingFilters[0]?.excluded ?? matching, record)
  }
  return {
    filterProps: sumCounters(all, matching),
    filterPropsWithoutGenres: sumCounters(all, matching, genres.excluded),
    filterPropsWithoutDifficulty: sumCounters(all, matching, difficulty.excluded),
    filterPropsWithoutCategories: sumCounters(all, matching, categories.excluded),
    filterPropsWithoutDurations: sumCounters(all, matching, durations.excluded),
  }
}
