/*
 * Checks the order in which publications, compilations and categories are sorted, and the helpers
 * for difficulty levels and author lists. Publications have ids of one letter, so `joinIds` can
 * show a whole order as a short word. Many inputs contain ties or lack a value, because the
 * fallback keys and the direction of ties decide the result there.
 */
import { expect, test } from 'vitest'
import { Brands } from '@/core/constants/application/Brands'
import { createAuthorList } from '@/library/catalogue/createAuthorList'
import { DifficultyStatus } from '@/library/catalogue/DifficultyStatus'
import { sortByCategory } from '@/library/catalogue/sortByCategory'
import { sortCompilations } from '@/library/catalogue/sortCompilations'
import { sortPublication, type SortOptions } from '@/library/catalogue/sortPublication'
import type { PublicationFields } from '@/library/records/PublicationFields'

const joinIds = (list: { id?: string }[]): string => list.map(({ id }) => id).join('')

// For "weight", "e" and "d" have the key 0 and are ordered by name, with "Part 2" before "Part
// 10". Then come the defaults 5 for "a" and 12 for "c", and last "b" with 100, as it has no
// narration. In "favoritesDate", "b" and "c" tie at 0, and descending order also reverses their
// names. In "newOrder", the unlisted "x" shares position 0 with "a" and stays ahead of it because
// it came first.
test.each<[strategy: string, ids: string, publications: Partial<PublicationFields>[], options?: SortOptions]>(
  [
    [
      'weight',
      'edacb',
      [
        { id: 'c', type: 'Collection', audio: true },
        { id: 'b', weight: 0 },
        { id: 'a', type: 'Book', audio: true },
        { id: 'd', audio: true, weight: 0, name: 'Part 10' },
        { id: 'e', audio: true, weight: 0, name: 'Part 2' },
      ],
    ],
    [
      'difficulty',
      'cba',
      [
        { id: 'a', difficulty: 1 },
        { id: 'b', difficulty: 9.995, audio: true },
        { id: 'c', difficulty: 7.5, audio: true },
      ],
    ],
    [
      'favoritesDate',
      'acb',
      [
        { id: 'a', name: 'A' },
        { id: 'b', name: 'B' },
        { id: 'c', name: 'C' },
      ],
      { favorites: { a: 5 } },
    ],
    [
      'newOrder',
      'xabc',
      [{ id: 'c' }, { id: 'x' }, { id: 'a' }, { id: 'b' }],
      { newBookIds: ['a', 'b', 'c'] },
    ],
    ['publishDate', 'cab', [{ id: 'a', date: '2020-01-01' }, { id: 'b' }, { id: 'c', date: '2021-01-01' }]],
    ['constructor', 'ba', [{ id: 'b' }, { id: 'a' }]],
  ],
)('sorting by "%s" returns the publications in the order "%s"', (strategy, ids, publications, options) => {
  // "constructor" is no strategy, so the list keeps its order. The strategies are in a `Map`,
  // where a name inherited from `Object` is not found.
  expect(joinIds(sortPublication(publications, strategy, options))).toBe(ids)
})

test('sortCompilations puts the compilation that was changed last first', () => {
  const list = [
    { id: 'a', title: 'A', modifiedAt: 9 },
    { id: 'b', title: 'B', modifiedAt: 9 },
    { id: 'c', modifiedAt: 10 },
  ]
  // "a" and "b" have the same time, so their titles decide, in reverse because the order is
  // descending.
  expect(joinIds(sortCompilations(list))).toBe('cba')
})

test('sortByCategory puts the categories of the edition first, and sorts the others by name', () => {
  const sort = (names: string[], brand: string) => names.sort((a, b) => sortByCategory(a, b, brand))
  // The space after "Children" is ignored when comparing, but stays in the result.
  expect(sort(['Level 10', 'Religion', 'Level 2', 'Children '], Brands.QOR)).toEqual([
    'Children ',
    'Religion',
    'Level 2',
    'Level 10',
  ])
  expect(sort(['Children', 'Bahá’í', 'Tao'], Brands.VORLA)).toEqual(['Tao', 'Bahá’í', 'Children'])
})

test.each([
  [0.5, undefined, 20],
  [7, 'Elementary', 7],
  [7.995, 'Intermediate', 7.995],
  [9.995, undefined, 20],
  [20, 'Advanced', 20],
])(
  'a book with the difficulty %d has the level %s, and is sorted like one with the difficulty %d',
  (value, type, weight) => {
    // The values 0.5 and 9.995 belong to no level, hence the `?.`, and both are sorted as 20.
    expect(DifficultyStatus.getRange(value)?.type).toBe(type)
    expect(DifficultyStatus.getSortWeight(value)).toBe(weight)
  },
)

test('createAuthorList counts the publications of each author, who is identified by slug or name', () => {
  const list = createAuthorList([
    { author: ' Ann ' },
    { author: 'Bo, Ann', authorList: [{ name: 'Bo', slug: 'bo' }, { name: 'Ann' }] },
    { author: 'B.', authorList: [{ name: 'B.', slug: 'bo' }] },
    { author: 'Bo', authorList: [{ name: 'Bo', slug: 'bo' }] },
    {},
  ])
  // "B." counts towards "Bo" because they share a slug. " Ann " is trimmed and joins the "Ann"
  // without a slug. The empty publication adds no author.
  expect(list).toEqual([
    { author: 'Bo', authorSlug: 'bo', number: 3 },
    { author: 'Ann', authorSlug: '', number: 2 },
  ])
})
