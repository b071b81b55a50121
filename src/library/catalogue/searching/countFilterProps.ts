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

/** How many books each choice of the library filter would show. */
export interface FilterCounters {
  languages: Counts
  audio: number
  offline: number
  difficulties: Counts
  categories: Counts
  durations: Counts
  genres: Counts
}

/** Under every heading: the books that the other filters leave. */
export interface FilterProps {
  filterProps: FilterCounters
  filterPropsWithoutGenres: FilterCounters
  filterPropsWithoutDifficulty: FilterCounters
  filterPropsWithoutCategories: FilterCounters
  filterPropsWithoutDurations: FilterCounters
}

/** Names come from outside, "constructor" among them. */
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

const add = (counts: Counts, key: string | number, weight: number): void => {
  counts[key] = (counts[key] ?? 0) + weight
}

/** Books in these rows are counted under their own category too. */
const rows = ['suggestedbook', 'recent', 'new', 'Collection']

function createCounting(routeName: string): (counters: FilterCounters, record: PublicationRecord) => void {
  const uncounted = new Set(rows.filter((row) => row !== routeName))
  return (counters, record) => {
    const { category = '', difficulty = NaN, readingTime = NaN, genres = [] } = record
    const weight = record.type === 'Collection' ? 0 : 1
    add(counters.categories, category, weight)
    if (uncounted.has(category)) return
    if (!Number.isNaN(difficulty)) add(counters.difficulties, Math.trunc(difficulty), weight)
    const duration = DurationRanges.find(([, from, to]) => from <= readingTime && readingTime < to)
    if (duration) add(counters.durations, duration[0], weight)
    for (const genre of genres) add(counters.genres, genre, weight)
    if (record.audio) counters.audio += weight
    if (record.isContentDownloaded && record.isAudioDownloaded) counters.offline += weight
  }
}

const sumAlong = (whole: Counts, parts: Counts[]): Counts => {
  const sums = createCounts()
  for (const key of Object.keys(whole)) sums[key] = parts.reduce((sum, counts) => sum + (counts[key] ?? 0), 0)
  return sums
}

/** The choices are always those of the whole library. */
const sumCounters = (whole: FilterCounters, ...parts: FilterCounters[]): FilterCounters => ({
  languages: createCounts(),
  audio: parts.reduce((sum, { audio }) => sum + audio, 0),
  offline: parts.reduce((sum, { offline }) => sum + offline, 0),
  difficulties: sumAlong(
    whole.difficulties,
    parts.map(({ difficulties }) => difficulties),
  ),
  categories: sumAlong(
    whole.categories,
    parts.map(({ categories }) => categories),
  ),
  durations: sumAlong(
    whole.durations,
    parts.map(({ durations }) => durations),
  ),
  genres: sumAlong(
    whole.genres,
    parts.map(({ genres }) => genres),
  ),
})

/**
 * Counts everything in one walk: a record that fails one filter alone belongs to the list without that filter.
 * The candidates are what the searcher finds without genres, difficulties, categories and durations.
 */
export function countFilterProps(
  library: readonly PublicationRecord[],
  candidates: readonly PublicationRecord[],
  searcher: LibrarySearcher,
  categoryRouteName = '',
): FilterProps {
  const count = createCounting(categoryRouteName)
  const whole = createCounters()
  for (const record of library) count(whole, record)

  const admitted = createCounters()
  const genres = { test: createGenresFilter(searcher.genres), refused: createCounters() }
  const difficulty = { test: createDifficultyFilter(searcher.difficultyRange), refused: createCounters() }
  const categories = { test: createCategoriesFilter(searcher.categories), refused: createCounters() }
  const durations = { test: createDurationsFilter(searcher.durations), refused: createCounters() }
  const filters = [genres, difficulty, categories, durations]
  for (const record of candidates) {
    const refusing = filters.find(({ test }) => !test(record))
    const isRefusedTwice = refusing && filters.some((filter) => filter !== refusing && !filter.test(record))
    if (!isRefusedTwice) count(refusing?.refused ?? admitted, record)
  }
  return {
    filterProps: sumCounters(whole, admitted),
    filterPropsWithoutGenres: sumCounters(whole, admitted, genres.refused),
    filterPropsWithoutDifficulty: sumCounters(whole, admitted, difficulty.refused),
    filterPropsWithoutCategories: sumCounters(whole, admitted, categories.refused),
    filterPropsWithoutDurations: sumCounters(whole, admitted, durations.refused),
  }
}
