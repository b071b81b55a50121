/*
 * Takes a guest's documents through `moveGuestDocuments` into a separate database, then through
 * `mergeGuestDocuments` into an account. The first test breaks off both steps at a chosen write
 * and repeats them. All its cases share the final expectations, so a repeated run must end where
 * an uninterrupted one does. The second test changes a document between its copy and its removal.
 */
import PouchDB from 'pouchdb-browser'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Pouch } from '@/data/agent/loadPouch'
import { moveGuestDocuments, mergeGuestDocuments } from '@/data/agent/guestWork'
import { openDatabaseForTest, openTestPouch } from '@/data/agent/openDatabaseForTest'

const newOwner = { owner: 'ann', userId: 'u-ann' }
const day = { date: '2026-01-05', goal: 5, totalWords: 0, minutesRead: 0, achievedGoal: false, changedAt: 1 }
const entry = { completed: false, totalWordsPerBook: 100, readWords: 10, startAt: 1, endAt: null }
/**
 * The goal doubles as the time of change, so the guest's 50 is newer than the account's 20.
 */
const settings = (goal: number) => ({ goal, weekdays: [], changedAt: goal })

/**
 * The ids cover the endings that `changeOwner` tells apart: "-gus" alone, "_gus" alone, and a user
 * id or name followed by "_gus".
 */
const guestDocuments = [
  { _id: 'recentbook-gus', type: 'RecentBook', userId: 'gus', books: [] },
  {
    _id: 'libraryprogress-u-gus_gus',
    type: 'libraryProgress',
    userId: 'u-gus',
    progressSummary: { b1: { ...entry, readPercent: 10 }, b2: { ...entry, readPercent: 20 } },
  },
  {
    _id: 'usersettings-gus_gus',
    type: 'userSettings',
    userSettings: { Reader: { mark: 'dark', size: 3 }, Voice: { speed: 2 } },
    settingTimes: { Reader: { mark: 9, size: 9 }, Voice: { speed: 9 } },
    modifiedAt: 9,
  },
  {
    _id: 'useractivity-u-gus_gus',
    type: 'userActivity',
    userId: 'u-gus',
    activity: [{ ...day, publications: { b2: { readWords: 300, changedAt: 2 } } }],
    achievement: {},
    settings: settings(50),
    modifiedAt: 9,
  },
  {
    _id: 'favourite-publications-gus_gus',
    type: 'FavouritePublications',
    favouritePubsMap: {},
    removedAt: { b1: 9 },
  },
  { _id: 'bookprogress-b2_gus', type: 'bookprogress', ranges: [], readingCurrentLocator: '7.0' },
]

async function openGuestDatabase(): Promise<Pouch> {
  const source = openTestPouch()
  // Zoe is not among the guests to move, so her document must stay behind.
  await source.bulkDocs([...guestDocuments, { _id: 'bookprogress-b9_zoe', type: 'bookprogress' }])
  return source
}

/** Not `openTestPouch`, because `mergeGuestDocuments` deletes this database. */
function openTarget(): Pouch {
  const name = `guest-work-${Date.now()}`
  const open = (): Pouch => new PouchDB(name)
  // Opens the name again, because the merge has already destroyed the returned instance.
  onTestFinished(() => open().destroy())
  return open()
}

/** Lets the given write fail, as if the page were closed before it. */
function failAt(pouch: Pouch, step: number): Pouch {
  // Counts `put` and `remove` together from 0. Only the call that meets `step` fails; with
  // Infinity none does.
  let steps = 0
  return new Proxy(pouch, {
    get(target, name) {
      const value: unknown = Reflect.get(target, name)
      if (typeof value !== 'function') return value
      // Bound to the real database, so writes that PouchDB makes internally are not counted.
      const run = value.bind(target) as (...args: unknown[]) => unknown
      return ['put', 'remove'].includes(String(name))
        ? (...args: unknown[]) => (steps++ === step ? Promise.reject(new Error('closed')) : run(...args))
        : run
    },
  })
}

test.each([
  ['the page stays open', Infinity],
  ['the page closes before the first write', 0],
  ['the page closes before the second write', 1],
  ['the page closes before the fifth write', 4],
])("a guest's documents are merged with those of the account if %s", async (_title, step) => {
  const source = await openGuestDatabase()
  const target = openTarget()
  const account = openDatabaseForTest()
  await account.bulkDocs([
    {
      _id: 'usersettings-ann_ann',
      type: 'userSettings',
      userSettings: { Reader: { mark: 'line' } },
      settingTimes: { Reader: { mark: 1 } },
    },
    {
      _id: 'libraryprogress-u-ann_ann',
      type: 'libraryProgress',
      progressSummary: { b1: { ...entry, readPercent: 40 } },
    },
    {
      _id: 'useractivity-u-ann_ann',
      type: 'userActivity',
      activity: [],
      achievement: {},
      settings: settings(20),
    },
    {
      _id: 'favourite-publications-ann_ann',
      type: 'FavouritePublications',
      favouritePubsMap: { b1: { id: 'b1', addedAt: 1 } },
    },
  ] as never)

  const move = (from: Pouch, to: Pouch) => moveGuestDocuments(from, to, ['gus'], newOwner)
  if (step < Infinity) {
    await expect(move(source, failAt(target, step))).rejects.toThrow('closed')
    // This time a removal fails, which leaves the document in both databases. With step 4, four of
    // the six documents have already moved, so only two removals follow and the run succeeds;
    // hence no expected rejection.
    await move(failAt(source, step), target).catch(() => undefined)
  }
  await move(source, target)
  expect((await source.allDocs()).rows.map(({ id }) => id)).toEqual(['bookprogress-b9_zoe'])

  if (step < Infinity) {
    vi.spyOn(account, 'put').mockRejectedValueOnce(new Error('no space'))
    // The save fails before the guest's copy is removed, so nothing is lost.
    await expect(mergeGuestDocuments(target, account)).rejects.toThrow('no space')
    // Here the save succeeds and the removal fails, so the next run merges that document again.
    // The database still exists then, as it is destroyed only after the last removal.
    await mergeGuestDocuments(failAt(target, step), account).catch(() => undefined)
  }
  await mergeGuestDocuments(target, account)
  const stored = await account.getAll()
  expect(stored.map(({ _id }) => _id).sort()).toEqual([
    'bookprogress-b2',
    'favourite-publications-ann',
    'libraryprogress-u-ann',
    'recentbook-ann',
    'useractivity-u-ann',
    'usersettings-ann',
  ])
  expect(await account.get('recentbook-ann')).toMatchObject({ userId: 'ann' })
  // The account's "line" wins although the guest's "dark" has the later time, 9 against 1.
  // Settings that only the guest has are added.
  expect(await account.get('usersettings-ann')).toMatchObject({
    userSettings: { Reader: { mark: 'line', size: 3 }, Voice: { speed: 2 } },
    settingTimes: { Reader: { mark: 1 } },
  })
  expect(await account.get('libraryprogress-u-ann')).toMatchObject({
    progressSummary: { b1: { readPercent: 40 }, b2: { readPercent: 20 } },
  })
  // With step 4, the activity is the fifth document by id and is merged twice, yet the 300 words
  // must not become 600.
  expect(await account.get('useractivity-u-ann')).toMatchObject({
    activity: [{ publications: { b2: { readWords: 300 } } }],
    settings: { goal: 20 },
  })
  // The guest removed b1 at 9, after the account added it at 1, but guest removals do not count.
  expect(await account.get('favourite-publications-ann')).toMatchObject({ favouritePubsMap: { b1: {} } })
})

test("a change that a guest's other tab saves while the document is moved is kept", async () => {
  const source = await openGuestDatabase()
  const target = openTarget()
  const remove = source.remove.bind(source)
  // The extra `put` makes `rev` outdated, so the real removal reports a conflict and the document
  // is copied again. The mock applies once, so the second removal goes straight through.
  vi.spyOn(source, 'remove').mockImplementationOnce(async (id, rev) => {
    const document = await source.get(String(id))
    const changed = { ...document, readingCurrentLocator: '8.0', modifiedAt: 1 }
    await source.put(changed)
    return remove(String(id), String(rev))
  })
  await moveGuestDocuments(source, target, ['gus'], newOwner)
  expect(await target.get('bookprogress-b2')).toMatchObject({ readingCurrentLocator: '8.0' })
  await expect(source.get('bookprogress-b2_gus')).rejects.toMatchObject({ status: 404 })
})
