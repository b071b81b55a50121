import { replaceDiacritic } from '@/core/text/replaceDiacritic'
import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { perRecord } from '@/library/catalogue/searching/perRecord'
import { UrlPathUtils } from '@/library/catalogue/UrlPathUtils'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export type RecordTest = (record: PublicationRecord) => boolean

const admitAll: RecordTest = () => true

const toPath = (name = ''): string => UrlPathUtils.encodeStringToPath(name.trim())
const toPaths = (names: readonly string[]): ReadonlySet<string> => new Set(names.map(toPath))
const categoryPathOf = perRecord(({ category }) => toPath(category))
const genrePathsOf = perRecord(({ genres = [] }) => genres.map(toPath))

const prepareText = (text: string, language: string): string => replaceDiacritic(text.toLowerCase(), language)

const searchTextOf = perRecord(({ name = '', author = '', category = '', language = '' }) =>
  prepareText([name, author, category].join('\n'), language),
)

/** Also those made of the names alone: not everything that leads to an author knows the slug. */
const authorSlugsOf = perRecord(({ author = '', authorList }) =>
  (authorList?.length ? authorList : [{ name: author }]).flatMap((entry) => [
    getAuthorSlug(entry),
    getAuthorSlug({ name: entry.name }),
  ]),
)

/** Name, author or category hold the term; the empty term is in all. */
export function testTerm({ term, lang }: LibrarySearcher): RecordTest {
  const text = prepareText(term, lang)
  return text ? (record) => searchTextOf(record).includes(text) : admitAll
}

export const testAuthor = ({ authorSlug }: LibrarySearcher): RecordTest =>
  authorSlug ? (record) => authorSlugsOf(record).includes(authorSlug) : admitAll

export const testCategory = ({ category }: LibrarySearcher): RecordTest =>
  category ? (record) => record.category === category : admitAll

export function testCategories(categories: LibrarySearcher['categories']): RecordTest {
  const paths = toPaths(categories ?? [])
  return paths.size ? (record) => paths.has(categoryPathOf(record)) : admitAll
}

export function testGenres(genres: LibrarySearcher['genres']): RecordTest {
  const paths = toPaths(genres)
  return paths.size ? (record) => genrePathsOf(record).some((path) => paths.has(path)) : admitAll
}

export const testDurations = (durations: LibrarySearcher['durations']): RecordTest =>
  durations?.length
    ? ({ readingTime = NaN }) => durations.some(([from, to]) => from <= readingTime && readingTime < to)
    : admitAll

export function testDifficulty(range: LibrarySearcher['difficultyRange']): RecordTest {
  if (!range) return admitAll
  const [lowest, highest] = range
  return ({ difficulty = NaN }) => lowest <= Math.trunc(difficulty) && Math.trunc(difficulty) <= highest
}

function testAudio({ audio, withoutAudio }: LibrarySearcher): RecordTest {
  return audio === withoutAudio ? admitAll : (record) => Boolean(record.audio) === audio
}

const isOnDevice: RecordTest = ({ isContentDownloaded, audio, isAudioDownloaded }) =>
  Boolean(isContentDownloaded && (!audio || isAudioDownloaded))

function testExcluded({ excludedCategories }: LibrarySearcher): RecordTest {
  const excluded = new Set(excludedCategories)
  return excluded.size ? ({ category = '' }) => !excluded.has(category) : admitAll
}

/** Copies that editors work on are not shown. */
export const isOriginal: RecordTest = (record) => record.isOriginal === undefined || record.isOriginal

/** All conditions of a searcher but the term and the author. */
export function testAdmission(searcher: LibrarySearcher): RecordTest {
  const { lang, stateFilter, offline } = searcher
  const tests = [
    lang ? (record: PublicationRecord) => record.language === lang : admitAll,
    stateFilter ? (record: PublicationRecord) => record.accessStatus === stateFilter : admitAll,
    offline ? isOnDevice : admitAll,
    testAudio(searcher),
    testCategory(searcher),
    testCategories(searcher.categories),
    testGenres(searcher.genres),
    testDurations(searcher.durations),
    testDifficulty(searcher.difficultyRange),
    testExcluded(searcher),
  ].filter((test) => test !== admitAll)
  return (record) =>
    isOriginal(record) && record.type !== 'StudyCourse' && tests.every((test) => test(record))
}
