/*
 * Runs searches on a small catalogue in memory and compares the ids found. `createLibrary` builds
 * a `PublicationLibrary` from raw publications, `findIds` searches it, and a table pairs searcher
 * values with the expected ids. Further tests build their own catalogues for study guides and
 * study classes, or check the copies of recent books and the searcher builder. Most rows share the
 * same few publications, so changing one field can alter several expected lists.
 */
import { expect, test } from 'vitest'
import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { getSearcherBuilder, searcherToBuilder } from '@/library/catalogue/LibrarySearcherBuilder'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import type { SearchingUser } from '@/library/catalogue/searching/searchStrategies'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { CataloguedType } from '@/library/records/PublicationTableNames'

const HOUR = 3_600_000

const books: RawPublication[] = [
  {
    id: 'café',
    name: 'Café Noir',
    author: 'Ann Bo',
    category: 'Short Stories',
    genres: ['Science Fiction'],
    difficulty: 7.5,
    readingTime: HOUR,
    audio: true,
    accessStatus: 'Available',
    isContentDownloaded: true,
  },
  { id: 'drama', name: 'Stage', authorList: [{ name: 'Bo', slug: 'bo' }], category: 'Drama', weight: 0.5 },
  { id: 'sugg', name: 'Hint', category: 'SuggestedBook', weight: 0.9 },
]
/**
 * These items state their language and type themselves, because `createLibrary` adds both only to
 * the entries at the top level. Only the first is narrated, so "inside_library_set" finds "i1" but
 * not "i2".
 */
const items: RawPublication[] = [
  {
    id: 'i1',
    name: 'Inner café',
    language: 'en',
    audio: true,
    type: 'Book',
    accessStatus: 'Available',
    readingTime: 2 * HOUR,
  },
  { id: 'i2', name: 'Other', language: 'en', type: 'Book', accessStatus: 'Available' },
]
/**
 * The items have no category, yet the search for "Novels" expects them too: they get it from their
 * collection.
 */
const collection: RawPublication = {
  id: 'coll',
  type: 'Collection',
  name: 'Tales',
  category: 'Novels',
  accessStatus: 'Available',
  items,
}

const createLibrary = (
  type: CataloguedType,
  records: Record<string, RawPublication[]>,
): PublicationLibrary => {
  // The entry is spread last, so its own fields win: the collection keeps its type although the
  // library is created with "Book". The key "common" stands for records without a language.
  const entries = Object.entries(records).map(([lang, list]) => [
    lang,
    list.map((entry) => ({ type, language: lang === 'common' ? undefined : lang, ...entry })),
  ])
  return new PublicationLibrary().addRecords(Object.fromEntries(entries), type, 'remote')
}
const library = createLibrary('Book', { en: [...books, collection], de: [{ id: 'buch', name: 'Café' }] })

/**
 * `values` comes after the default language, so a row can clear it with `lang: ''`, as the search
 * for favourites in two languages does.
 */
const findIds = (values: SearcherValues, catalogue = library, user?: SearchingUser): string[] =>
  catalogue.search(new LibrarySearcher({ lang: 'en', ...values }), user).map(({ id }) => id)

// The term "CAFE" finds "Café Noir" because case and diacritics are removed on both sides. The
// book lasts exactly one hour, so the range that ends at `HOUR` misses it and the one that starts
// there finds it. "recent_books" keeps the order of the records, whereas "new_books" follows
// `allowBookList` and skips the unknown id "x". An ordinary search puts items before their
// collection, but "new_books" puts them after it.
test.each<[SearcherValues, string[]]>([
  [{}, ['café', 'drama', 'sugg', 'coll']],
  [{ lang: '' }, []],
  [{ term: 'CAFE' }, ['café']],
  [{ term: 'cafe', isCollectionIncluded: true }, ['café', 'i1']],
  [{ category: 'Novels', isCollectionIncluded: true }, ['i1', 'i2', 'coll']],
  [{ categories: ['short-stories', 'drama'] }, ['café', 'drama']],
  [{ excludedCategories: ['SuggestedBook', 'Novels'] }, ['café', 'drama']],
  [{ genres: ['science-fiction'] }, ['café']],
  [{ durations: [[0, HOUR]] }, []],
  [{ durations: [[HOUR, Infinity]] }, ['café', 'coll']],
  [{ difficultyRange: [7, 7] }, ['café']],
  [{ audio: true }, ['café']],
  [{ withoutAudio: true }, ['drama', 'sugg', 'coll']],
  [{ audio: true, withoutAudio: true }, ['café', 'drama', 'sugg', 'coll']],
  [{ offline: true }, []],
  [{ stateFilter: 'Available' }, ['café', 'coll']],
  [{ authorSlug: 'bo' }, ['drama']],
  [{ authorSlug: getAuthorSlug({ name: 'Bo' }) }, ['drama']],
  [{ state: 'recent_books', allowBookList: ['i2', 'café'] }, ['café', 'i2']],
  [{ state: 'recent_books' }, []],
  [{ state: 'new_books', allowBookList: ['coll', 'x', 'café'] }, ['coll', 'café']],
  [{ state: 'new_books', allowBookList: ['coll'], isCollectionIncluded: true }, ['coll', 'i1', 'i2']],
  [{ state: 'favorites', lang: '', allowBookList: ['buch', 'café'] }, ['café', 'buch']],
  [{ state: 'Collection', collectionId: 'coll', term: 'other' }, ['i2']],
  [{ state: 'bookList', term: 'tales', isCollectionIncluded: true, isBooksIncluded: false }, ['coll']],
  [{ state: 'inside_library_set' }, ['café', 'i1']],
  [{ state: 'inside_syllabus', category: 'Drama' }, ['drama']],
])('a search of the catalogue with %o finds %j', (values, ids) => {
  // `toEqual` also compares the order of the ids, so a row fails if the right records come in the
  // wrong order.
  expect(findIds(values)).toEqual(ids)
})

test('recent books are copies with the category "recent"', () => {
  const [recent] = library.search(
    new LibrarySearcher({ state: 'recent_books', lang: 'en', allowBookList: ['café'] }),
  )
  expect(recent).toMatchObject({ category: 'recent', bookCategory: 'Short Stories' })
  // The record in the catalogue must keep its category. If the search changed it in place, later
  // searches for "Short Stories" would miss the book.
  expect(library.getById('café')?.category).toBe('Short Stories')
})

test('in "my_materials", editors find their own study guides, and administrators find all', () => {
  // "g2" belongs to nobody, and "g3" belongs to the user but is an editing copy, so not even an
  // administrator finds it.
  const guides = createLibrary('StudyGuide', {
    common: [{ id: 'g1', userIds: ['me'] }, { id: 'g2' }, { id: 'g3', userIds: ['me'], isOriginal: false }],
  })
  const state = 'my_materials'
  // Without `editorRole`, the strategy returns an empty list before it looks at any record, even
  // though "g1" belongs to this user.
  expect(findIds({ state }, guides, { id: 'me' })).toEqual([])
  expect(findIds({ state }, guides, { id: 'me', editorRole: true })).toEqual(['g1'])
  // `adminRole` only widens the search of an editor, so both roles are set here.
  expect(findIds({ state }, guides, { id: 'me', editorRole: true, adminRole: true })).toEqual(['g1', 'g2'])
})

test('a search for study classes returns the number of their students', () => {
  const classes = createLibrary('StudyClass', {
    common: [{ classId: 's', name: 'Course', students: [1, 2], classType: 'Independent Study' }],
  })
  // The list of two students becomes the number 2, and the missing teachers become an empty list.
  expect(classes.search(new LibrarySearcher({ state: 'study' }))).toMatchObject([
    { classId: 's', students: 2, teachers: [], isSelfStudy: true, isCompleted: false },
  ])
})

test('the searcher builder replaces empty values with the defaults, but keeps false', () => {
  const searcher = getSearcherBuilder()
    .setLanguage('')
    .setGenres(null)
    .setBooksIncluded(false)
    .setFilter('a')
    .build()
  // Spreading a new searcher keeps the defaults out of the test. `toEqual` ignores the class, so a
  // plain object can equal the searcher.
  expect(searcher).toEqual({ ...new LibrarySearcher(), isBooksIncluded: false, term: 'a' })
  // `isBooksIncluded: false` must also survive the way back through a builder, where only the term
  // is replaced.
  expect(searcherToBuilder(searcher).setFilter('b').build()).toEqual({ ...searcher, term: 'b' })
})
