import { replaceDiacritic } from '@/core/text/replaceDiacritic'
import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { memoizeByRecord } from '@/library/catalogue/searching/memoizeByRecord'
import { UrlPathUtils } from '@/library/catalogue/UrlPathUtils'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export type RecordFilter = (record: PublicationRecord) => boolean

const admitAll: RecordFilter = () => true

const toPath = (name = ''): string => UrlPathUtils.encodeStringToPath(name.trim())
const toPaths = (names: readonly string[]): ReadonlySet<string> => new Set(names.map(toPath))
const categoryPathOf = memoizeByRecord(({ category }) => toPath(category))
const genrePathsOf = memoizeByRecord(({ genres = [] }) => genres.map(toPath))

const prepareText = (text: string, language: string): string => replaceDiacritic(text.toLowerCase(), language)

const searchTextOf = memoizeByRecord(({ name = '', author = '', category = '', language = '' }) =>
  prepareText([name, author, category].join('\n'), language),
)

/** Also those made of the names alone: not everything that leads to an author knows the slug. */
const authorSlugsOf = memoizeByRecord(({ author = '', authorList }) =>
  (authorList?.length ? authorList : [{ name: author }]).flatMap((entry) => [
    getAuthorSlug(entry),
    getAuthorSlug({ name: entry.name }),
  ]),
)

/** Name, author or category hold the term; the empty term is in all. */
export function createTermFilter({ term, lang }: LibrarySearcher): RecordFilter {
  const text = prepareText(term, lang)
  return text ? (record) => searchTextOf(record).includes(text) : admitAll
}

export const createAuthorFilter = ({ authorSlug }: LibrarySearcher): RecordFilter =>
  authorSlug ? (record) => authorSlugsOf(record).includes(authorSlug) : admitAll

export const createCategoryFilter = ({ category }: LibrarySearcher): RecordFilter =>
  category ? (record) => record.category === category : admitAll

export function createCategoriesFilter(categories: LibrarySearcher['categories']): RecordFilter {
  const paths = toPaths(categories ?? [])
  return paths.size ? (record) => paths.has(categoryPathOf(record)) : admitAll
}

export function createGenresFilter(genres: LibrarySearcher['genres']): RecordFilter {
  const paths = toPaths(genres)
  return paths.size ? (record) => genrePathsOf(record).some((path) => paths.has(path)) : admitAll
}

export const createDurationsFilter = (durations: LibrarySearcher['durations']): RecordFilter =>
  durations?.length
    ? ({ readingTime = NaN }) => durations.some(([from, to]) => from <= readingTime && readingTime < to)
    : admitAll

export function createDifficultyFilter(range: LibrarySearcher['difficultyRange']): RecordFilter {
  if (!range) return admitAll
  const [lowest, highest] = range
  return ({ difficulty = NaN }) => lowest <= Math.trunc(difficulty) && Math.trunc(difficulty) <= highest
}

function createAudioFilter({ audio, withoutAudio }: LibrarySearcher): RecordFilter {
  return audio === withoutAudio ? admitAll : (record) => Boolean(record.audio) === audio
}

const isOnDevice: RecordFilter = ({ isContentDownloaded, audio, isAudioDownloaded }) =>
  Boolean(isContentDownloaded && (!audio || isAudioDownloaded))

function createExcludedCategoriesFilter({ excludedCategories }: LibrarySearcher): RecordFilter {
  const excluded = new Set(excludedCategories)
  return excluded.size ? ({ category = '' }) => !excluded.has(category) : admitAll
}

/** Copies that editors work on are not shown. */
export const isOriginal: RecordFilter = (record) => record.isOriginal === undefined || record.isOriginal

/** All conditions of a searcher but the term and the author. */
export function createPropertiesFilter(searcher: LibrarySearcher): RecordFilter {
  const { lang, stateFilter, offline } = searcher
  const tests = [
    lang ? (record: PublicationRecord) => record.language === lang : admitAll,
    stateFilter ? (record: PublicationRecord) => record.accessStatus === stateFilter : admitAll,
    offline ? isOnDevice : admitAll,
    createAudioFilter(searcher),
    createCategoryFilter(searcher),
    createCategoriesFilter(searcher.categories),
    createGenresFilter(searcher.genres),
    createDurationsFilter(searcher.durations),
    createDifficultyFilter(searcher.difficultyRange),
    createExcludedCategoriesFilter(searcher),
  ].filter((test) => test !== admitAll)
  return (record) =>
    isOriginal(record) && record.type !== 'StudyCourse' && tests.every((test) => test(record))
}
