import { expect, test } from 'vitest'
import { createRandom } from '../../../sample/library/createRandom'
import type { StoredDocument } from '@/core/StoredDocument'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import { getTimeAfter } from '@/data/documents/getTimeAfter'

type Fields = Record<string, unknown>

const day = (date: string, readWords: Fields, changedAt: number) => ({
  date,
  goal: 1,
  changedAt,
  publications: readWords,
})

const kinds: Record<string, (random: (limit: number) => number) => Fields> = {
  usernotes: (random) => ({
    notes: pick(random, (id) => {
      const fieldTimes = { note: random(3), category: random(3) }
      return { id, note: `${random(3)}`, category: random(3), modifiedAt: random(3), fieldTimes }
    }),
  }),
  notehashtags: (random) => ({
    noteHashtags: pick(random, (id) => ({ id: random(99), name: id, createdAt: random(2) })),
  }),
  RecentBook: (random) => ({
    books: pick(random, (publicationId) => ({
      publicationId,
      lastOpenedAt: 100 - Number(publicationId),
    })).slice(0, 4),
  }),
  FavouritePublications: (random) => ({
    favouritePubsMap: Object.fromEntries(pick(random, (id) => [id, { id, addedAt: random(3) }])),
  }),
  bookprogress: (random) => ({
    modifiedAt: random(3),
    placeAt: random(3),
    readingArea: `${random(3)}.0--9.0`,
    ranges: pick(random, (range) => ({
      range,
      type: 'audio',
      ignore: !random(2),
      wordsCount: random(3),
      date: `2024-03-0${random(3) + 1}T12:00:00.000Z`,
    })),
    studyItemWordsCountByDates: Object.fromEntries(
      pick(random, (key) => [`24.03.0${key}`, { wordsCount: random(3) }]),
    ),
  }),
  libraryProgress: (random) => ({
    progressSummary: Object.fromEntries(
      pick(random, (id) => {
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
    const items = pick(random, (id) => id)
    const removedItems = pick(random, (id) => id).filter((id) => !items.includes(id))
    const times = { modifiedAt: random(2), orderedAt: random(2), fieldTimes: { title: random(2) } }
    return { items, removedItems, selectionsCount: items.length, title: `${random(9)}`, ...times }
  },
  userSettings: (random) => ({
    userSettings: Object.fromEntries(pick(random, (id) => [id, { size: random(3) }])),
    settingTimes: Object.fromEntries(pick(random, (id) => [id, { size: random(3) }])),
  }),
}

function pick<T>(random: (limit: number) => number, create: (id: string) => T): T[] {
  return Array.from({ length: 8 }, (_none, id) => `${id}`)
    .filter(() => random(2))
    .map(create)
}

/** Entries in one order, without what the two sides may decide differently: fields outside of entries. */
function entriesOf(document: StoredDocument): unknown {
  const lists = Object.values(document).filter((value) => typeof value === 'object')
  return JSON.parse(JSON.stringify(lists), (_key, value) =>
    Array.isArray(value) ? value.map((entry) => JSON.stringify(entry)).sort() : value,
  )
}

test.each(Object.entries(kinds))(
  'both sides of %s join to the same entries, whoever wins',
  (type, create) => {
    const next = createRandom(7)
    const random = (limit: number): number => Math.floor(next() * limit)
    for (let round = 0; round < 200; round++) {
      const [one, two] = ['1-a', '1-b'].map((_rev) => ({ _id: type, _rev, type, ...create(random) }))
      if (!one || !two) return
      const joined = mergeDocuments(one, two)
      expect(joined).toMatchObject({ _id: type, _rev: '1-a' })
      expect(entriesOf(joined)).toEqual(entriesOf(mergeDocuments(two, one)))
      expect(mergeDocuments(one, one)).toEqual(one)
      expect(JSON.stringify(mergeDocuments(joined, two))).toBe(JSON.stringify(joined))
    }
  },
)

const join = (type: string, mine: Fields, other: Fields) =>
  mergeDocuments<StoredDocument>({ _id: 'a', type, ...mine }, { _id: 'a', type, ...other })

test('of a note the later change stands, and notes of one side stay', () => {
  const [old, changed] = [
    { id: 1, note: 'old', modifiedAt: 1 },
    { id: 1, note: 'new', modifiedAt: 2 },
  ]
  const joined = join('usernotes', { notes: [old, { id: 2 }] }, { notes: [changed, { id: 3 }] })
  expect(joined).toMatchObject({ notes: [changed, { id: 3 }, { id: 2 }] })
})

test('a new type on one device leaves the text that was written on the other one', () => {
  const note = { id: 1, note: 'old', category: 1 }
  const written = { ...note, note: 'new', modifiedAt: 2, fieldTimes: { note: 2 } }
  const coloured = { ...note, category: 3, modifiedAt: 3, fieldTimes: { category: 3 } }
  const both = { id: 1, note: 'new', category: 3, modifiedAt: 3, fieldTimes: { note: 2, category: 3 } }
  for (const sides of [
    [written, coloured],
    [coloured, written],
  ]) {
    const [mine, other] = sides.map((side) => ({ notes: [side] }))
    expect(join('usernotes', mine!, other!)).toMatchObject({ notes: [both] })
  }
  // What an older version has written last stands as it is.
  const { fieldTimes: _, ...untimed } = { ...coloured, note: 'newest' }
  expect(join('usernotes', { notes: [written] }, { notes: [untimed] })).toMatchObject({ notes: [untimed] })
})

test.each([
  [
    'in the order that was saved later, each behind the one it followed',
    { items: ['a', 'b', 'c'], title: 'old', modifiedAt: 1 },
    { items: ['x', 'b', 'y', 'z', 'a'], title: 'new', modifiedAt: 2 },
    { items: ['x', 'b', 'c', 'y', 'z', 'a'], title: 'new', selectionsCount: 6 },
  ],
  [
    'in the chosen order, also when something was only added later',
    { items: ['c', 'b', 'a'], modifiedAt: 2, orderedAt: 2 },
    { items: ['a', 'b', 'c', 'd'], modifiedAt: 3 },
    { items: ['c', 'd', 'b', 'a'], orderedAt: 2 },
  ],
  [
    'without those that one side has taken out',
    { items: ['b'], removedItems: ['a'], modifiedAt: 1 },
    { items: ['a', 'c', 'd'], removedItems: ['b'], modifiedAt: 2 },
    { items: ['c', 'd'], removedItems: ['a', 'b'], selectionsCount: 2 },
  ],
  [
    'under the name that was given last, also when something was only added later',
    { items: ['a'], title: 'new', modifiedAt: 2, fieldTimes: { title: 2 } },
    { items: ['a', 'b'], title: 'old', modifiedAt: 3 },
    { items: ['a', 'b'], title: 'new', fieldTimes: { title: 2 } },
  ],
])('items of a compilation stand %s', (_, mine, other, expected) => {
  expect(join('Compilation', mine, other)).toMatchObject(expected)
  const { removedItems: _removed, ...sameBothWays } = expected as Fields
  expect(join('Compilation', other, mine)).toMatchObject(sameBothWays)
})

test('a device that changes one setting leaves the later change of another one', () => {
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
  expect(join('userSettings', mine, other)).toMatchObject({
    userSettings: { a: { size: 2, mark: 3 }, b: { size: 3 } },
  })
})

test('a device that has not heard of a reset brings nothing back', () => {
  const entry = { readPercent: 90, readWords: 900, totalWordsPerBook: 1000, startAt: 1, endAt: null }
  const summary = (fields: Fields) => ({ progressSummary: { a: { ...entry, ...fields } } })
  const reset = summary({ readPercent: 1, readWords: 10, resetAt: 5 })
  expect(join('libraryProgress', summary({}), reset)).toMatchObject(reset)
})

test('a device on which a book lay open brings no older place back, though more was read there since', () => {
  const gone = { readingArea: '161.0--164.0', placeAt: 20, modifiedAt: 20 }
  const open = { readingArea: '1.0--2.55', placeAt: 10, modifiedAt: 30 }
  for (const joined of [join('bookprogress', gone, open), join('bookprogress', open, gone)]) {
    expect(joined).toMatchObject({ readingArea: '161.0--164.0', placeAt: 20, modifiedAt: 30 })
  }
})

test('words that two devices read on one day are added up', () => {
  const achievement = { completedBooks: ['a'] }
  const mine = { activity: [day('2024-03-01', { a: { readWords: 100, changedAt: 1 } }, 1)], achievement }
  const other = { activity: [day('2024-03-01', { b: { readWords: 180, changedAt: 2 } }, 2)], achievement }
  expect(join('userActivity', mine, other)).toMatchObject({
    activity: [{ totalWords: 280, minutesRead: 2, achievedGoal: true, changedAt: 2 }],
    achievement: { totalRead: 2, mostReading: 2, bestStreak: 1, completedBooks: ['a'] },
  })
})

const everyDay = (goal: number) => Array.from({ length: 7 }, (_none, weekday) => ({ day: weekday, goal }))

test.each([
  ['those that nobody chose', { goal: 20, weekdays: everyDay(20), changedAt: 9, isDefault: true }],
  ['those of an old record that does not say', { goal: 20, weekdays: everyDay(20), changedAt: 9 }],
])('a goal that was chosen stands before %s, also when they are later', (_, settings) => {
  const chosen = { goal: 45, weekdays: [{ day: 1, goal: 45 }], changedAt: 5 }
  const record = { activity: [], achievement: { completedBooks: [] } }
  const [one, other] = [
    { ...record, settings: chosen },
    { ...record, settings },
  ]
  expect(join('userActivity', one, other)).toMatchObject({ settings: chosen })
  expect(join('userActivity', other, one)).toMatchObject({ settings: chosen })
  const again = { ...record, settings: { ...settings, isDefault: false } }
  expect(join('userActivity', one, again)).toMatchObject({ settings: { goal: 20 } })
})

test('a change is later than what it changes, also where the clock is behind', () => {
  const ahead = Date.now() + 600000
  expect(getTimeAfter(ahead)).toBe(ahead + 1)
  expect(getTimeAfter(1)).toBeGreaterThanOrEqual(ahead - 600000)
})
