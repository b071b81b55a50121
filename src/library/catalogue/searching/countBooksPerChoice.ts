import { mapValues, uniq } from 'es-toolkit'
import { DurationRanges } from '@/library/catalogue/DurationRanges'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import {
  createCategoriesFilter,
  createDifficultyFilter,
  createDurationsFilter,
  createGenresFilter,
  type RecordFilter,
} from '@/library/catalogue/searching/recordFilters'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

type Counts = Record<string, number>

/** The numbers of books that the library filter shows next to its choices. */
export interface BookCounts {
  genres: Counts
  /** By level, as a whole number. */
  difficulties: Counts
  categories: Counts
  /** By the ids of `DurationRanges`. */
  durations: Counts
  /** The books with narration. */
  audio: number
  /** The books whose text and narration are on the device. */
  offline: number
  /** Always empty, because the language switch shows no numbers. */
  languages: Counts
}

/**
 * `filterProps` counts the books that match all filters. The other fields each ignore one filter. For example, the
 * numbers next to the genres must not depend on which genres are selected, so they are in `filterPropsWithoutGenres`.
 */
export interface LibraryFilterCounts {
  filterProps: BookCounts
  filterPropsWithoutGenres: BookCounts
  filterPropsWithoutDifficulty: BookCounts
  filterPropsWithoutCategories: BookCounts
  filterPropsWithoutDurations: BookCounts
}

/** The choices in the library filter that find certain records. A choice is repeated for each record. */
type Choices = Record<'genres' | 'difficulties' | 'categories' | 'durations', string[]>

/** The categories that contain copies of books from other categories. */
const categoriesWithCopies = ['recent', 'new', 'SuggestedBook', 'Collection']

/**
 * Counts the books for each choice in the library filter. The filter offers the choices that occur in `library`.
 * `candidates` are the results of a search without genres, difficulties, categories and durations. On the page of a
 * category, `categoryRouteName` is its name.
 */
export function countBooksPerChoice(
  library: readonly PublicationRecord[],
  candidates: readonly PublicationRecord[],
  searcher: LibrarySearcher,
  categoryRouteName = '',
): LibraryFilterCounts {
  // The page of such a category shows no other books, so its own are not copies there. In the URL, the name can be in
  // lower case, and a language can follow it, as in "recent_de".
  const [pageCategory] = categoryRouteName.toLowerCase().split('_')
  const otherCategories = categoriesWithCopies.filter((category) => category.toLowerCase() !== pageCategory)
  const isCopy = ({ category = '' }: PublicationRecord): boolean => otherCategories.includes(category)

  const offeredChoices = mapValues(listChoices(library, isCopy), (choices) => uniq(choices))
  // The books of a collection are candidates themselves, so the collection does not count.
  const books = candidates.filter(({ type }) => type !== 'Collection')
  const countMatches = (...filters: RecordFilter[]): BookCounts => {
    const matches = books.filter((book) => filters.every((isMatch) => isMatch(book)))
    return countBooks(matches, offeredChoices, isCopy)
  }

  const genres = createGenresFilter(searcher.genres)
  const difficulty = createDifficultyFilter(searcher.difficultyRange)
  const categories = createCategoriesFilter(searcher.categories)
  const durations = createDurationsFilter(searcher.durations)
  return {
    filterProps: countMatches(genres, difficulty, categories, durations),
    filterPropsWithoutGenres: countMatches(difficulty, categories, durations),
    filterPropsWithoutDifficulty: countMatches(genres, categories, durations),
    filterPropsWithoutCategories: countMatches(genres, difficulty, durations),
    filterPropsWithoutDurations: countMatches(genres, difficulty, categories),
  }
}

/** A copy counts only for its category. */
function countBooks(
  books: readonly PublicationRecord[],
  offeredChoices: Choices,
  isCopy: (record: PublicationRecord) => boolean,
): BookCounts {
  const choices = listChoices(books, isCopy)
  const originals = books.filter((book) => !isCopy(book))
  return {
    genres: countEach(offeredChoices.genres, choices.genres),
    difficulties: countEach(offeredChoices.difficulties, choices.difficulties),
    categories: countEach(offeredChoices.categories, choices.categories),
    durations: countEach(offeredChoices.durations, choices.durations),
    audio: originals.filter((book) => book.audio).length,
    offline: originals.filter((book) => book.isContentDownloaded && book.isAudioDownloaded).length,
    languages: {},
  }
}

function listChoices(
  records: readonly PublicationRecord[],
  isCopy: (record: PublicationRecord) => boolean,
): Choices {
  const originals = records.filter((record) => !isCopy(record))
  return {
    genres: originals.flatMap(({ genres = [] }) => genres),
    difficulties: originals.flatMap(({ difficulty = NaN }) =>
      Number.isNaN(difficulty) ? [] : String(Math.trunc(difficulty)),
    ),
    categories: records.map(({ category = '' }) => category),
    durations: originals.flatMap(
      ({ readingTime = NaN }) =>
        DurationRanges.find(({ from, to }) => from <= readingTime && readingTime < to)?.id ?? [],
    ),
  }
}

/** Returns how often each of the offered choices occurs, even if it is 0 times. */
function countEach(offeredChoices: readonly string[], choices: readonly string[]): Counts {
  // The object has no prototype, because a genre or category can be called "constructor".
  const counts = Object.create(null) as Counts
  for (const choice of offeredChoices) counts[choice] = 0
  for (const choice of choices) {
    const count = counts[choice]
    if (count !== undefined) counts[choice] = count + 1
  }
  return counts
}
