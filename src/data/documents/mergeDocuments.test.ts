import { expect, test } from 'vitest'
import { createRandom } from '../../../sample/library/createRandom'
import type { StoredDocument } from '@/core/StoredDocument'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import { getTimeAfter } from '@/data/documents/getTimeAfter'

type Fields = Record<string, unknown>

const day = (date: string, publications: Fields, changedAt: number) => ({
  date,
  goal: 1,
  changedAt,
  publications,
})

/** Functions that create the fields of random documents, by document type. */
const createFieldsByType: Record<string, (random: (limit: number) => number) => Fields> = {
  usernotes: (random) => ({
    notes: createEntries(random, (id) => {
      const fieldTimes = { note: random(3), category: random(3) }
      return { id, note: `${random(3)}`, category: random(3), modifiedAt: random(3), fieldTimes }
    }),
  }),
  notehashtags: (random) => ({
    noteHashtags: createEntries(random, (id) => ({ id: random(99), name: id, createdAt: random(2) })),
  }),
  RecentBook: (random) => ({
    books: createEntries(random, (publicationId) => ({
      publicationId,
      lastOpenedAt: 100 - Number(publicationId),
    })).slice(0, 4),
  }),
  FavouritePublications: (random) => ({
    favouritePubsMap: Object.fromEntries(createEntries(random, (id) => [id, { id, addedAt: random(3) }])),
  }),
  bookprogress: (random) => ({
    modifiedAt: random(3),
    placeAt: random(3),
    readingArea: `${random(3)}.0--9.0`,
    ranges: createEntries(random, (range) => ({
      range,
      type: 'audio',
      ignore: !random(2),
      wordsCount: random(3),
      date: `2024-03-0${random(3) + 1}T12:00:00.000Z`,
    })),
    studyItemWordsCountByDates: Object.fromEntries(
      createEntries(random, (key) => [`24.03.0${key}`, { wordsCount: random(3) }]),
    ),
  }),
  libraryProgress: (random) => ({
    progressSummary: Object.fromEntries(
      createEntries(random, (id) => {
        const completed = !random(2)
        const endAt = completed ? random(9) : null
        return [
          id,
          {
            readPercent: random(9),
            completed,
            totalWordsPerBook: 9,
            readWords: random(9),
            startAt: 1,
            endAt,
            ...(random(2) && { resetAt: 1 }),
          },
        ]
      }),
    ),
  }),
  Compilation: (random) => {
    const items = createEntries(random, (id) => id)
    const removedItems = createEntries(random, (id) => id).filter((id) => !items.includes(id))
    const times = { modifiedAt: random(2), orderedAt: random(2), fieldTimes: { title: random(2) } }
    return { items, removedItems, selectionsCount: items.length, title: `${random(9)}`, ...times }
  },
  userSettings: (random) => ({
    userSettings: Object.fromEntries(createEntries(random, (id) => [id, { size: random(3) }])),
    settingTimes: Object.fromEntries(createEntries(random, (id) => [id, { size: random(3) }])),
  }),
}

/** Creates entries for random ids. */
function createEntries<T>(random: (limit: number) => number, create: (id: string) => T): T[] {
  return Array.from({ length: 8 }, (_value, id) => `${id}`)
    .filter(() => random(2))
    .map(create)
}

/** Returns the document's lists and maps in a fixed order. Other values may depend on which document wins. */
function getSortedEntries(document: StoredDocument): unknown {
  const lists = Object.values(document).filter((value) => typeof value === 'object')
  return JSON.parse(JSON.stringify(lists), (_key, value) =>
    Array.isArray(value) ? value.map((entry) => JSON.stringify(entry)).sort() : value,
  )
}

test.each(Object.entries(createFieldsByType))(
  'merging two documents of the type %s returns the same entries, whichever of them wins',
  (type, create) => {
    const next = createRandom(7)
    const random = (limit: number): number => Math.floor(next() * limit)
    for (let round = 0; round < 200; round++) {
      const [one, two] = ['1-a', '1-b'].map((_rev) => ({ _id: type, _rev, type, ...create(random) }))
      if (!one || !two) return
      const merged = mergeDocuments(one, two)
      expect(merged).toMatchObject({ _id: type, _rev: '1-a' })
      expect(getSortedEntries(merged)).toEqual(getSortedEntries(mergeDocuments(two, one)))
      expect(mergeDocuments(one, one)).toEqual(one)
      expect(JSON.stringify(mergeDocuments(merged, two))).toBe(JSON.stringify(merged))
    }
  },
)

const merge = (type: string, mine: Fields, other: Fields) =>
  mergeDocuments<StoredDocument>({ _id: 'a', type, ...mine }, { _id: 'a', type, ...other })

test('merging notes keeps the later version of each note, and notes that only one document contains', () => {
  const [oldNote, newNote] = [
    { id: 1, note: 'old', modifiedAt: 1 },
    { id: 1, note: 'new', modifiedAt: 2 },
  ]
  const merged = merge('usernotes', { notes: [oldNote, { id: 2 }] }, { notes: [newNote, { id: 3 }] })
  expect(merged).toMatchObject({ notes: [newNote, { id: 3 }, { id: 2 }] })
})

test('if one device changes the category of a note and another one its text, both changes are kept', () => {
  const note = { id: 1, note: 'old', category: 1 }
  const withNewText = { ...note, note: 'new', modifiedAt: 2, fieldTimes: { note: 2 } }
  const withNewCategory = { ...note, category: 3, modifiedAt: 3, fieldTimes: { category: 3 } }
  const both = { id: 1, note: 'new', category: 3, modifiedAt: 3, fieldTimes: { note: 2, category: 3 } }
  for (const versions of [
    [withNewText, withNewCategory],
    [withNewCategory, withNewText],
  ]) {
    const [mine, other] = versions.map((version) => ({ notes: [version] }))
    expect(merge('usernotes', mine!, other!)).toMatchObject({ notes: [both] })
  }
  // An old version of the application has saved this note. It stores no field times, so the whole note is kept.
  const { fieldTimes: _, ...withoutTimes } = { ...withNewCategory, note: 'newest' }
  expect(merge('usernotes', { notes: [withNewText] }, { notes: [withoutTimes] })).toMatchObject({
    notes: [withoutTimes],
  })
})

test.each([
  [
    'the order of the newer version, with each new item after the same neighbour',
    { items: ['a', 'b', 'c'], title: 'old', modifiedAt: 1 },
    { items: ['x', 'b', 'y', 'z', 'a'], title: 'new', modifiedAt: 2 },
    { items: ['x', 'b', 'c', 'y', 'z', 'a'], title: 'new', selectionsCount: 6 },
  ],
  [
    'a changed order, if the newer version only has a new item',
    { items: ['c', 'b', 'a'], modifiedAt: 2, orderedAt: 2 },
    { items: ['a', 'b', 'c', 'd'], modifiedAt: 3 },
    { items: ['c', 'd', 'b', 'a'], orderedAt: 2 },
  ],
  [
    'the removal of items',
    { items: ['b'], removedItems: ['a'], modifiedAt: 1 },
    { items: ['a', 'c', 'd'], removedItems: ['b'], modifiedAt: 2 },
    { items: ['c', 'd'], removedItems: ['a', 'b'], selectionsCount: 2 },
  ],
  [
    'a changed title, if the newer version only has a new item',
    { items: ['a'], title: 'new', modifiedAt: 2, fieldTimes: { title: 2 } },
    { items: ['a', 'b'], title: 'old', modifiedAt: 3 },
    { items: ['a', 'b'], title: 'new', fieldTimes: { title: 2 } },
  ],
  [
    'the shared copy that has a link, if the other device has only prepared one',
    { items: [], modifiedAt: 2, sharingId: 'b', sharingUrl: '/b/' },
    { items: [], modifiedAt: 3, sharingId: 'a' },
    { sharingId: 'b', sharingUrl: '/b/' },
  ],
])('merging two versions of a compilation keeps the changes of both: %s', (_title, mine, other, expected) => {
  expect(merge('Compilation', mine, other)).toMatchObject(expected)
  const { removedItems: _removed, ...expectedBothWays } = expected as Fields
  expect(merge('Compilation', other, mine)).toMatchObject(expectedBothWays)
})

test('a change of one setting does not undo a later change of another setting', () => {
  const mine = {
    modifiedAt: 2,
    settingTimes: { a: { size: 2, mark: 1 } },
    userSettings: { a: { size: 2, mark: 1 } },
  }
  const other = {
    modifiedAt: 3,
    settingTimes: { a: { size: 1, mark: 3 }, b: { size: 3 } },
    userSettings: { a: { size: 1, mark: 3 }, b: { size: 3 } },
  }
  expect(merge('userSettings', mine, other)).toMatchObject({
    userSettings: { a: { size: 2, mark: 3 }, b: { size: 3 } },
  })
})

test('progress from before a reset does not return from another device, but the book stays completed', () => {
  const entry = { totalWordsPerBook: 1000, startAt: 1 }
  const summary = (fields: Fields) => ({ progressSummary: { a: { ...entry, ...fields } } })
  const completed = summary({ readPercent: 100, readWords: 1000, completed: true, endAt: 3 })
  const reset = { readPercent: 1, readWords: 10, resetAt: 5 }
  const merged = summary({ ...reset, completed: true, endAt: 3 })
  expect(
    merge('libraryProgress', completed, summary({ ...reset, completed: false, endAt: null })),
  ).toMatchObject(merged)
})

test('reading on from an older position does not replace the newer position of another device', () => {
  const moved = { readingArea: '161.0--164.0', placeAt: 20, modifiedAt: 20 }
  const readOn = { readingArea: '1.0--2.55', placeAt: 10, modifiedAt: 30 }
  for (const merged of [merge('bookprogress', moved, readOn), merge('bookprogress', readOn, moved)]) {
    expect(merged).toMatchObject({ readingArea: '161.0--164.0', placeAt: 20, modifiedAt: 30 })
  }
})

test('words that two devices have read in different books on the same day are added up', () => {
  const achievement = { completedBooks: ['a'] }
  const mine = { activity: [day('2024-03-01', { a: { readWords: 100, changedAt: 1 } }, 1)], achievement }
  const other = { activity: [day('2024-03-01', { b: { readWords: 180, changedAt: 2 } }, 2)], achievement }
  expect(merge('userActivity', mine, other)).toMatchObject({
    activity: [{ totalWords: 280, minutesRead: 2, achievedGoal: true, changedAt: 2 }],
    achievement: { totalRead: 2, mostReading: 2, bestStreak: 1, completedBooks: ['a'] },
  })
})

test('the best streak is counted after the days of two devices have been sorted', () => {
  const createActivity = (...days: [date: string, achievedGoal: boolean][]) => ({
    activity: days.map(([date, achievedGoal]) => ({ ...day(date, {}, 1), achievedGoal })),
    achievement: {},
  })
  const mine = createActivity(['2024-03-02', false])
  const other = createActivity(['2024-03-01', true], ['2024-03-03', true])
  expect(merge('userActivity', mine, other)).toMatchObject({ achievement: { bestStreak: 1 } })
})

const everyDay = (goal: number) => Array.from({ length: 7 }, (_value, weekday) => ({ day: weekday, goal }))

test.each([
  ['the default goal', { goal: 20, weekdays: everyDay(20), changedAt: 9, isDefault: true }],
  [
    'the default goal of an old document, which is not marked as default',
    { goal: 20, weekdays: everyDay(20), changedAt: 9 },
  ],
])('a goal that the user has set is preferred to %s, even if that is newer', (_title, settings) => {
  const setByUser = { goal: 45, weekdays: [{ day: 1, goal: 45 }], changedAt: 5 }
  const document = { activity: [], achievement: { completedBooks: [] } }
  const [one, other] = [
    { ...document, settings: setByUser },
    { ...document, settings },
  ]
  expect(merge('userActivity', one, other)).toMatchObject({ settings: setByUser })
  expect(merge('userActivity', other, one)).toMatchObject({ settings: setByUser })
  const defaultSetByUser = { ...document, settings: { ...settings, isDefault: false } }
  expect(merge('userActivity', one, defaultSetByUser)).toMatchObject({ settings: { goal: 20 } })
})

test('getTimeAfter returns a later time than the previous one, even if the clock is behind', () => {
  const ahead = Date.now() + 600000
  expect(getTimeAfter(ahead)).toBe(ahead + 1)
  expect(getTimeAfter(1)).toBeGreaterThanOrEqual(ahead - 600000)
})
