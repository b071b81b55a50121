import PouchDB from 'pouchdb-browser'
import { expect, onTestFinished, test } from 'vitest'
import type { Pouch } from '@/data/agent/loadPouch'
import { moveGuestWork, mergeGuestWork } from '@/data/agent/guestWork'
import { openDatabaseForTest, openTestPouch } from '@/data/agent/openDatabaseForTest'

const heir = { owner: 'ann', userId: 'u-ann' }
const day = { date: '2026-01-05', goal: 5, totalWords: 0, minutesRead: 0, achievedGoal: false, changedAt: 1 }
const entry = { completed: false, totalWordsPerBook: 100, readWords: 10, startAt: 1, endAt: null }
const settings = (goal: number) => ({ goal, weekdays: [], changedAt: goal })

const ofGuest = [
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
  { _id: 'bookprogress-b2_gus', type: 'bookprogress', ranges: [], readingCurrentLocator: '7.0' },
]

async function openGuest(): Promise<Pouch> {
  const source = openTestPouch()
  await source.bulkDocs([...ofGuest, { _id: 'bookprogress-b9_zoe', type: 'bookprogress' }])
  return source
}

/** It goes when the work is done. */
function openAside(): Pouch {
  const name = `aside-${Date.now()}`
  const open = (): Pouch => new PouchDB(name)
  onTestFinished(() => open().destroy())
  return open()
}

/** The device may fail, or the page close, before any write. */
function failAt(pouch: Pouch, step: number): Pouch {
  let steps = 0
  return new Proxy(pouch, {
    get(target, name) {
      const value: unknown = Reflect.get(target, name)
      if (typeof value !== 'function') return value
      const run = value.bind(target) as (...args: unknown[]) => unknown
      return ['put', 'remove'].includes(String(name))
        ? (...args: unknown[]) => (steps++ === step ? Promise.reject(new Error('closed')) : run(...args))
        : run
    },
  })
}

test.each([Infinity, 0, 1, 4])(
  "the work of a guest becomes the account's, also when the page closes at step %s",
  async (step) => {
    const source = await openGuest()
    const aside = openAside()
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
    ] as never)

    const claim = (from: Pouch, to: Pouch) => moveGuestWork(from, to, ['gus'], heir)
    if (step < Infinity) {
      await expect(claim(source, failAt(aside, step))).rejects.toThrow('closed')
      await claim(failAt(source, step), aside).catch(() => undefined)
    }
    await claim(source, aside)
    expect((await source.allDocs()).rows.map(({ id }) => id)).toEqual(['bookprogress-b9_zoe'])

    if (step < Infinity) await mergeGuestWork(failAt(aside, step), account).catch(() => undefined)
    await mergeGuestWork(aside, account)
    const stored = await account.getAll()
    expect(stored.map(({ _id }) => _id).sort()).toEqual([
      'bookprogress-b2',
      'libraryprogress-u-ann',
      'recentbook-ann',
      'useractivity-u-ann',
      'usersettings-ann',
    ])
    expect(await account.get('recentbook-ann')).toMatchObject({ userId: 'ann' })
    expect(await account.get('usersettings-ann')).toMatchObject({
      userSettings: { Reader: { mark: 'line', size: 3 }, Voice: { speed: 2 } },
      settingTimes: { Reader: { mark: 1 } },
    })
    expect(await account.get('libraryprogress-u-ann')).toMatchObject({
      progressSummary: { b1: { readPercent: 40 }, b2: { readPercent: 20 } },
    })
    expect(await account.get('useractivity-u-ann')).toMatchObject({
      activity: [{ publications: { b2: { readWords: 300 } } }],
      settings: { goal: 20 },
    })
  },
)
