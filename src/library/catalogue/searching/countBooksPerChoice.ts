import { omit } from 'es-toolkit'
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
  /** Always empty. */
  languages: Counts
  audio: number
  /**
   * Counts only books whose narration is also on the device. The filter itself finds downloaded books without
   * narration, too.
   */
  offline: number
  difficulties: Counts
  categories: Counts
  durations: Counts
  genres: Counts
}

/**
 * The numbers of books that the library filter can show next to its choices. The last four fields each ignore one
 * filter. For example, the numbers next to the genres must not depend on which genres are selected, so they are in
 * `filterPropsWithoutGenres`.
 */
export interface FilterProps {
  /** Counts only the books that match all filters. */
  filterProps: FilterCounters
  filterPropsWithoutGenres: FilterCounters
  filterPropsWithoutDifficulty: FilterCounters
  filterPropsWithoutCategories: FilterCounters
  filterPropsWithoutDurations: FilterCounters
}

/** The object has no prototype, because a genre or category can be called "constructor". */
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
 * Records in these categories are only counted in `categories`. For example, "recent" contains copies of books that are
 * also listed in their own category, so the other counters would count these books twice. The keys are the names of the
 * categories in the URL.
 */
const specialCategories: Record<string, string> = {
  suggestedbook: 'SuggestedBook',
  recent: 'recent',
  new: 'new',
  Collection: 'Collection',
}

/**
 * Returns a function that adds a record to the counters. On the page of a special category, `routeName` is the
 * category's name, and the copies in this category are counted like other books.
 */
function createRecordCounter(
  routeName: string,
): (counters: FilterCounters, record: PublicationRecord) => void {
  const skippedCategories = new Set(Object.values(omit(specialCategories, [routeName])))
  return (counters, record) => {
    const { category = '', difficulty = NaN, readingTime = NaN, genres = [] } = record
    // A collection counts as 0, because each of its books is counted separately. Adding 0 still has an effect: it
    // creates the entries for the genres and the level of the collection, and the filter offers a choice for each
    // entry.
    const weight = record.type === 'Collection' ? 0 : 1
    addCount(counters.categories, category, weight)
    if (skippedCategories.has(category)) return
    if (!Number.isNaN(difficulty)) addCount(counters.difficulties, Math.trunc(difficulty), weight)
    const duration = DurationRanges.find(({ from, to }) => from <= readingTime && readingTime < to)
    if (duration) addCount(counters.durations, duration.id, weight)
    for (const genre of genres) addCount(counters.genres, genre, weight)
    if (record.audio) counters.audio += weight
    if (record.isContentDownloaded && record.isAudioDownloaded) counters.offline += weight
  }
}

/** Returns the sum of `parts` for each choice in `library`, even if it is 0. */
const sumCounts = (library: Counts, parts: Counts[]): Counts => {
  const sums = createCounts()
  for (const key of Object.keys(library))
    sums[key] = parts.reduce((sum, counts) => sum + (counts[key] ?? 0), 0)
  return sums
}

/** Returns the sum of `parts`. It contains all choices of the whole library, even those with the number 0. */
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
 * Counts the books for each choice in the library filter. `candidates` are the results of a search without genres,
 * difficulties, categories and durations. Each candidate is checked only once. If exactly one of these four filters
 * excludes it, it is included only in the numbers without this filter.
 */
export function countBooksPerChoice(
  library: readonly PublicationRecord[],
  candidates: readonly PublicationRecord[],
  searcher: LibrarySearcher,
  categoryRouteName = '',
): FilterProps {
  const countRecord = createRecordCounter(categoryRouteName)
  const libraryCounters = createCounters()
  for (const record of library) countRecord(libraryCounters, record)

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
    filterProps: sumCounters(libraryCounters, matching),
    filterPropsWithoutGenres: sumCounters(libraryCounters, matching, genres.excluded),
    filterPropsWithoutDifficulty: sumCounters(libraryCounters, matching, difficulty.excluded),
    filterPropsWithoutCategories: sumCounters(libraryCounters, matching, categories.excluded),
    filterPropsWithoutDurations: sumCounters(libraryCounters, matching, durations.excluded),
  }
}
