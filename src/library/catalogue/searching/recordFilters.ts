/*
 * Turns the values of a searcher into predicates that are run on one record at a time. Each
 * factory prepares its value once, outside the returned function, and an unset value gives the
 * shared `acceptAll`. `createPropertiesFilter` joins most of these filters with a logical AND,
 * while the term and author filters stay separate, so a caller that needs them must add them.
 * Texts, paths and slugs derived from a record depend on that record alone, which is why they can
 * be wrapped in `memoizeByRecord`.
 */
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { replaceDiacritic } from '@/core/text/replaceDiacritic'
import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { memoizeByRecord } from '@/library/catalogue/searching/memoizeByRecord'
import { UrlPathUtils } from '@/library/catalogue/UrlPathUtils'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** Returns whether a search finds the record. */
export type RecordFilter = (record: PublicationRecord) => boolean

/**
 * `createPropertiesFilter` recognises filters without effect by comparing them with this very
 * function. Another `() => true` would give the same results, but would be called for each record.
 */
const acceptAll: RecordFilter = () => true

/** Returns a name as it appears in URLs: "Short Stories" becomes "short-stories". */
const toPath = (name = ''): string => UrlPathUtils.encodeStringToPath(name.trim())
const toPaths = (names: readonly string[]): ReadonlySet<string> => new Set(names.map(toPath))
const getCategoryPath = memoizeByRecord(({ category }) => toPath(category))
const getGenrePaths = memoizeByRecord(({ genres = [] }) => genres.map(toPath))

const normalizeText = (text: string, language: string): string =>
  replaceDiacritic(text.toLowerCase(), language)

/**
 * The line breaks keep a term from matching across two fields, such as the end of the name and the
 * start of the author.
 */
const getSearchText = memoizeByRecord(({ name = '', author = '', category = '', language = '' }) =>
  normalizeText([name, author, category].join('\n'), language),
)

/** Returns two slugs for each author: the real one and one made from the name, which some links contain instead. */
const getAuthorSlugs = memoizeByRecord(({ author = '', authorList }) =>
  (authorList?.length ? authorList : [{ name: author }]).flatMap((entry) => [
    getAuthorSlug(entry),
    getAuthorSlug({ name: entry.name }),
  ]),
)

/** Finds records whose name, author or category contains the search term. */
export function createTermFilter({ term, lang }: LibrarySearcher): RecordFilter {
  const text = normalizeText(term, lang)
  return text ? (record) => getSearchText(record).includes(text) : acceptAll
}

export const createAuthorFilter = ({ authorSlug }: LibrarySearcher): RecordFilter =>
  authorSlug ? (record) => getAuthorSlugs(record).includes(authorSlug) : acceptAll

/**
 * Compares the exact name, so "short-stories" does not find "Short Stories" here.
 */
export const createCategoryFilter = ({ category }: LibrarySearcher): RecordFilter =>
  category ? (record) => record.category === category : acceptAll

/** Unlike `createCategoryFilter`, also accepts names from URLs, such as "short-stories". */
export function createCategoriesFilter(categories: LibrarySearcher['categories']): RecordFilter {
  const paths = toPaths(categories ?? [])
  return paths.size ? (record) => paths.has(getCategoryPath(record)) : acceptAll
}

export function createGenresFilter(genres: LibrarySearcher['genres']): RecordFilter {
  const paths = toPaths(genres)
  // One common genre is enough: the genre "Science Fiction" becomes "science-fiction" and is then
  // looked up in the set.
  return paths.size ? (record) => getGenrePaths(record).some((path) => paths.has(path)) : acceptAll
}

/**
 * A range includes its start but not its end, so adjoining ranges never both contain the same
 * time. An undefined reading time becomes NaN, which fails each comparison, so such a record is in
 * no range.
 */
export const createDurationsFilter = (durations: LibrarySearcher['durations']): RecordFilter =>
  durations?.length
    ? ({ readingTime = NaN }) => durations.some(([from, to]) => from <= readingTime && readingTime < to)
    : acceptAll

export function createDifficultyFilter(range: LibrarySearcher['difficultyRange']): RecordFilter {
  if (!range) return acceptAll
  const [lowest, highest] = range
  // Both ends are included, and the fraction is cut off first: 7.5 counts as 7 and lies in the
  // range [7, 7]. An undefined difficulty becomes NaN and is never in range.
  return ({ difficulty = NaN }) => lowest <= Math.trunc(difficulty) && Math.trunc(difficulty) <= highest
}

function createAudioFilter({ audio, withoutAudio }: LibrarySearcher): RecordFilter {
  // Equal flags cancel each other out, whether both are set or neither is. Otherwise `audio` alone
  // decides, and it must be a real boolean because of the strict comparison.
  return audio === withoutAudio ? acceptAll : (record) => Boolean(record.audio) === audio
}

/**
 * Narration counts only if the record has it: a narrated book with just its text downloaded is not
 * found.
 */
const isOnDevice: RecordFilter = ({ isContentDownloaded, audio, isAudioDownloaded }) =>
  Boolean(isContentDownloaded && (!audio || isAudioDownloaded))

function createExcludedCategoriesFilter({ excludedCategories }: LibrarySearcher): RecordFilter {
  const excluded = new Set(excludedCategories)
  return excluded.size ? ({ category = '' }) => !excluded.has(category) : acceptAll
}

/** Returns false for the copies on which editors work. */
export const isOriginal: RecordFilter = (record) => record.isOriginal === undefined || record.isOriginal

/**
 * Checks all filters of a searcher, except for the search term and the author. Never finds syllabi or the copies of
 * editors.
 */
export function createPropertiesFilter(searcher: LibrarySearcher): RecordFilter {
  const { lang, stateFilter, offline } = searcher
  const filters = [
    lang ? (record: PublicationRecord) => record.language === lang : acceptAll,
    stateFilter ? (record: PublicationRecord) => record.accessStatus === stateFilter : acceptAll,
    offline ? isOnDevice : acceptAll,
    createAudioFilter(searcher),
    createCategoryFilter(searcher),
    createCategoriesFilter(searcher.categories),
    createGenresFilter(searcher.genres),
    createDurationsFilter(searcher.durations),
    createDifficultyFilter(searcher.difficultyRange),
    createExcludedCategoriesFilter(searcher),
  ].filter((filter) => filter !== acceptAll)
  // These two checks apply even if no filter is left, because `every` returns true for an empty
  // array.
  return (record) =>
    isOriginal(record) &&
    record.type !== PublicationTypes.SYLLABUS &&
    filters.every((isMatch) => isMatch(record))
}
