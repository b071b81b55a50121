/*
 * Checks the way from raw data to header data for books and compilations, and the search for a
 * publication's neighbours in a list. The views are built from the results of the meta functions,
 * so these tests cover both steps together.
 */
import { expect, test } from 'vitest'
import { createBookItemPosition } from '@/library/records/createBookItemPosition'
import { createBookMetaView } from '@/library/records/createBookMetaView'
import { createCompilationMeta } from '@/library/records/createCompilationMeta'
import { createCompilationMetaView } from '@/library/records/createCompilationMetaView'
import { createMeta } from '@/library/records/createMeta'

test('createMeta also accepts the older field names in "meta.json"', () => {
  const authorList = [{ name: 'Ann' }]
  // `author_list` is used because `authorList` is missing. The author text is split at the comma
  // and joined again with a comma and a space.
  const meta = createMeta({
    fileName: 'b1',
    author: 'Ann,Bo',
    author_list: authorList,
    trimmed_silence: false,
  })
  expect(meta).toMatchObject({
    id: 'b1',
    type: 'Book',
    author: 'Ann, Bo',
    authorList,
    bookHasTrimmedSilence: false,
  })
  // A missing value counts as true, while the explicit false above has to survive.
  expect(createMeta({ fileName: 'b1' }).bookHasTrimmedSilence).toBe(true)
})

test("createMeta ignores the covers if a file name leads out of the book's folder", () => {
  const cover = { 'cover_96x126.webp': '../other/a.webp' }
  expect(createMeta({ fileName: 'b1', cover }).cover).toBeUndefined()
})

test('the header of a book shows the long description if there is no short one', () => {
  // The empty short description is deliberate: it must be treated like a missing one. "Twelve
  // signs" has 12 characters, the expected `showDescription`.
  const meta = createMeta({
    fileName: 'b1',
    shortDescription: '',
    description: 'Twelve signs',
    language: 'ar',
  })
  expect(createBookMetaView(meta)).toMatchObject({
    description: 'Twelve signs',
    showDescription: 12,
    direction: 'rtl',
  })
})

// "a" and "c" have no slug, so their ids stand in. "x" is not in the list: its index is -1, and
// without the check for that, "a" at index 0 would count as the next one.
test.each([
  ['a', { prevBookSlug: '', nextBookSlug: 'two' }],
  ['b', { prevBookSlug: 'a', nextBookSlug: 'c' }],
  ['c', { prevBookSlug: 'two', nextBookSlug: '' }],
  ['x', { prevBookSlug: '', nextBookSlug: '' }],
])('the publications before and after "%s" in the list have the slugs %o', (id, position) => {
  expect(createBookItemPosition([{ id: 'a' }, { id: 'b', slug: 'two' }, { id: 'c' }], id)).toEqual(position)
})

test('the reading time of a compilation depends on its number of words', () => {
  // Of the two items only "s1" counts, since "section_1" contains "section". 700 words in 300,000
  // ms correspond to 140 words per minute.
  const meta = createCompilationMeta({
    _id: 'c1',
    title: 'Mine',
    wordsCount: 700,
    items: ['s1', 'section_1'],
  })
  expect(createCompilationMetaView(meta)).toMatchObject({
    id: 'c1',
    name: 'Mine',
    readingTime: 300_000,
    paragraphsNumber: 1,
    showDescription: 0,
  })
})
