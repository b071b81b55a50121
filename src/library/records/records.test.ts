/*
 * Pins down the rules by which records are built from raw data: which values are derived, which
 * are replaced by defaults, and which entries are rejected. Most tests pass a plain object to a
 * constructor or factory and compare the resulting fields, so no store or server is involved. Raw
 * entries can be incomplete or malformed, hence the casts to types that they do not fit.
 */
import { expect, test } from 'vitest'
import { isReactive, reactive } from 'vue'
import { BookRecord } from '@/library/records/BookRecord'
import { createBookSeo } from '@/library/records/BookSeo'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { CompilationRecord } from '@/library/records/CompilationRecord'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import { isValidAccessStatusItem } from '@/library/records/PublicationAccessStatusItem'
import type { RawPublication } from '@/library/records/PublicationFields'
import { SuggestedBookRecord } from '@/library/records/SuggestedBookRecord'

// 150,000 ms are 2.5 minutes, which round to 3, and 3 × 140 words give 420. A given word count is
// kept, an unknown reading time becomes NaN, and a negative one turns positive.
test.each([
  [{ readingTime: 150_000 }, { wordsCount: 420 }],
  [{ readingTime: 90_000 }, { wordsCount: 280 }],
  [{}, { wordsCount: 0, readingTime: NaN }],
  [
    { readingTime: -60_000, wordsCount: 9 },
    { wordsCount: 9, readingTime: 60_000 },
  ],
  [{ author: 'Ann,  Bo' }, { author: 'Ann, Bo' }],
  [{ author_list: [{ name: 'Ann' }] }, { authorList: [{ name: 'Ann' }] }],
])('a book record created from %o has the fields %o', (source, fields) => {
  expect(new BookRecord(source)).toMatchObject(fields)
})

test('a text about a book that the server sends as null counts as empty', () => {
  const response = { briefIntroduction: 'Quiet.', aboutAuthor: null, FAQ: null }
  expect(createBookSeo(response as never)).toMatchObject({ ...response, aboutAuthor: '', FAQ: [] })
})

// The type takes the place of the category here. The second construction starts from a record
// whose `category` is already "SuggestedBook", so `bookCategory` has to win over it.
test('a suggested book keeps its own category in "bookCategory"', () => {
  const book = new SuggestedBookRecord({ id: 'b', type: 'SuggestedBook', category: 'Novels' })
  expect(book).toMatchObject({ category: 'SuggestedBook', bookCategory: 'Novels' })
  expect(new SuggestedBookRecord(book).bookCategory).toBe('Novels')
  expect(book.toParsedJson()).not.toHaveProperty('bookCategory')
})

test('merging a newer version of a collection keeps the books on the device', () => {
  const minute = 60_000
  const localFields = { assetsSource: 'fs', readingTime: minute } as const
  const current = new CollectionRecord({
    id: 'c',
    category: 'Novels',
    items: [
      { id: 'b1', ...localFields },
      { id: 'b2', ...localFields },
    ],
  })
  const newer = new CollectionRecord({
    id: 'c',
    category: 'Verse',
    items: [{ id: 'b2' }, { id: 'b3', readingTime: 2 * minute }],
  })
  const merged = current.merge(newer)
  // The order of the newer version comes first, then the books that only the current one has. `b2`
  // keeps its local source, and `b1` takes the new category too.
  expect(merged.items.map(({ id, assetsSource, category }) => [id, assetsSource, category])).toEqual([
    ['b2', 'fs', 'Verse'],
    ['b3', undefined, 'Verse'],
    ['b1', 'fs', 'Verse'],
  ])
  expect(merged).toMatchObject({ readingTime: 3 * minute, wordsCount: 420 })
  // A version without items changes nothing, and the result is the same object, not an equal copy.
  expect(current.merge(new CollectionRecord({ id: 'c' }))).toBe(current)
})

test('a compilation counts its excerpts, but not its sections', () => {
  // Strings and objects can be mixed. "s1" and the "Selection" object count as excerpts; of the
  // five entries, four remain.
  const items = ['s1', 'section_1', '', { type: 'Selection' }, { type: 'Section' }]
  expect(new CompilationRecord({ id: 'c', items })).toMatchObject({
    selectionsCount: 2,
    items: { length: 4 },
  })
})

test('a study guide record is the same after it has been stored and loaded again', () => {
  const guide = createPublicationRecord({ _id: 'g', type: 'StudyGuide', name: 'Guide' })
  expect(createPublicationRecord(guide?.toParsedJson() ?? {})).toEqual(guide)
})

// The ids must be strings that cannot lead out of a folder, even when percent-encoded: "%2e%2e"
// stands for "..".
test.each([
  null,
  { type: 'Book' },
  { id: 'x', type: 'Dictionary' },
  { id: 'x' },
  { id: '../x', type: 'Book' },
  { id: '%2e%2e', type: 'Book' },
  { id: 7, type: 'Book' },
  { id: 'x', type: 'Book', category: ['Novels'] },
])('no record is created from the invalid entry %o', (entry) =>
  expect(createPublicationRecord(entry as RawPublication)).toBeUndefined(),
)

test('a collection leaves out invalid items and covers with unsafe file names', () => {
  const cover = { 'cover_152x200.webp': '../../a.webp' }
  // An invalid item is dropped as a whole, but an unsafe cover costs an item just its covers.
  const items = [null, { id: '../b' }, { id: 'b', cover }]
  const collection = new CollectionRecord({ id: 'c', author: ['Ann', 'Bo'], cover, items })
  expect(collection).toMatchObject({ author: 'Ann, Bo', cover: undefined, items: [{ id: 'b' }] })
  expect(collection.items[0]?.cover).toBeUndefined()
  expect(new CollectionRecord({ id: 'c', author: null as never }).author).toBeUndefined()
})

test('a new access status without the language of the publication is invalid', () => {
  const item = { id: 'b', status: 'Available', language: 'en' } as const
  expect([item, { ...item, language: '' }].map(isValidAccessStatusItem)).toEqual([true, false])
})

// `reactive` normally wraps the objects inside an array as they are read. Records come out
// unwrapped, so a changed field triggers no rendering.
test('Vue does not make records reactive', () => {
  expect(isReactive(reactive([new BookRecord({ id: 'b' })])[0])).toBe(false)
})
