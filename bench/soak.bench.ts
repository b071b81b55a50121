import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { waitForSync } from '../journeys/documents/waitForSync'
import { useDocumentsPage, type Device } from '../journeys/documents/useDocumentsPage'
import { createRandom } from '../sample/library/createRandom'
import { ChangeLog } from './soak/ChangeLog'
import type { Change, makeChange, readEntries } from './soak/makeChange'
import { openSoakServer } from './soak/openSoakServer'

const CHANGES = Number(process.env.SOAK_CHANGES ?? 500)
/** How far the clock of the second device is ahead, in ms. */
const CLOCK_AHEAD = 7 * 60_000
/** The number of entries of each kind that are changed, but never removed. */
const KEPT_ENTRIES = 8
/** In ms. */
const MAX_PAUSE = 700
const SYNC_TIMEOUT = 60_000
const kinds =
  'notes categories hashtags bookmarks favourites progress compilations settings classes recent goals'
const removableKinds = ['bookmarks', 'favourites', 'compilations']
/** A part of every value that the test writes. It must not appear in any log. */
const secret = 'whispered'

const documents = useDocumentsPage()
const modulePath = '/bench/soak/makeChange.ts'

const seed = Number(process.env.SOAK_SEED ?? Math.floor(Math.random() * 2 ** 31))

/** Returns a random change. Some entries are only changed, others are also removed and added again. */
function createRandomChange(random: () => number, token: string): Change {
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)] as T
  const kind = pick(kinds.split(' '))
  const value = `${secret}-${token}`
  const prefix = kind === 'compilations' ? 'compitem-' : ''
  if (removableKinds.includes(kind) && random() < 0.3) {
    const entry = `${prefix}removable${Math.floor(random() * 3)}`
    return { kind, entry, ...(random() < 0.5 && { value: kind === 'bookmarks' ? entry : value }) }
  }
  // Bookmarks and progress ranges have no value except their id, so each change adds another one.
  const isOnlyAdded = kind === 'bookmarks' || kind === 'progress'
  return { kind, entry: isOnlyAdded ? value : `${prefix}${Math.floor(random() * KEPT_ENTRIES)}`, value }
}

/**
 * Two devices of the same user make random changes, while connections, devices and the server fail at random. After
 * that, a third device must receive every confirmed change, and entries that one device removes must not return.
 */
test('no change is lost when connections, devices and the server fail', async () => {
  console.log(`Seed ${seed} (repeat with SOAK_SEED=${seed})`)
  const backEnd = await documents.startBackEnd()
  const server = await openSoakServer()
  const { session } = server
  const logs: string[] = []
  const changeLog = new ChangeLog()
  let isRunning = true

  async function openLoggedDevice(clockAhead = 0): Promise<Device> {
    const device = await backEnd.openDevice(clockAhead)
    device.page.on('console', (message) => logs.push(message.text()))
    await server.redirectRequests(device.page.context())
    return device
  }

  const changeOnDevice = (device: Device, change: Change): ReturnType<typeof makeChange> =>
    device.page.evaluate(
      `import('${modulePath}').then((module) => module.makeChange(${JSON.stringify(change)}))`,
    )

  const readOnDevice = (device: Device): ReturnType<typeof readEntries> =>
    device.page.evaluate(`import('${modulePath}').then((module) => module.readEntries())`)

  async function makeChanges(device: Device, name: string, random: () => number): Promise<void> {
    for (let index = 0; index < CHANGES; index += 1) {
      const change = createRandomChange(random, `${name}${index}`)
      changeLog.add(change, await changeOnDevice(device, change).catch(() => undefined))
      await wait(random() * MAX_PAUSE)
    }
  }

  async function reload(device: Device): Promise<void> {
    await device.setOffline(false)
    await device.page.reload()
    await device.page.waitForFunction(() => 'documents' in window)
    await device.signIn(session)
  }

  async function causeFailures(devices: Device[], random: () => number): Promise<void> {
    const waitRandomTime = () => wait(1000 + random() * 2000)
    const pickDevice = () => devices[random() < 0.5 ? 0 : 1] as Device
    const goOffline = async (chosen: Device[]) => {
      await Promise.all(chosen.map((device) => device.setOffline(true)))
      await waitRandomTime()
      await Promise.all(chosen.map((device) => device.setOffline(false)))
    }
    const makeUnavailable = async (state: 'unavailable' | 'afterBatch') => {
      server.setAvailability(state)
      await waitRandomTime()
      server.setAvailability('available')
    }
    const failures = [
      () => goOffline([pickDevice()]),
      () => goOffline(devices),
      () => makeUnavailable('unavailable'),
      () => makeUnavailable('afterBatch'),
      async () => server.loseNextResponse(),
      () => reload(pickDevice()),
      () => server.restart(),
    ]
    while (isRunning) {
      await waitRandomTime()
      await failures[Math.floor(random() * failures.length)]?.()
    }
  }

  try {
    const devices = await Promise.all([openLoggedDevice(), openLoggedDevice(CLOCK_AHEAD)])
    const [one, two] = devices
    await Promise.all(devices.map((device) => device.signIn(session)))
    const compilation = { _id: 'compilation-soak', title: 'Soak' }
    await one.request('post', 'Compilations', 'persistCompilation', { compilation })
    await waitForSync(server, session, devices)

    const failuresEnd = causeFailures(devices, createRandom(seed))
    await Promise.all([
      makeChanges(one, 'a', createRandom(seed + 1)),
      makeChanges(two, 'b', createRandom(seed + 2)),
    ])
    isRunning = false
    await failuresEnd

    const start = performance.now()
    await waitForSync(server, session, devices, SYNC_TIMEOUT)
    const seconds = (performance.now() - start) / 1000
    const third = await openLoggedDevice()
    await third.signIn(session, { startWithInitData: true })
    await waitForSync(server, session, [...devices, third], SYNC_TIMEOUT)
    const found = await readOnDevice(third)
    const lost = changeLog.findLostChanges(found)

    // Both devices have all changes now, so an entry that one of them removes must not return.
    const entriesToRemove = removableKinds.map((kind) => ({
      kind,
      entry: Object.keys(found[kind] ?? {})[0] ?? '',
    }))
    for (const entry of entriesToRemove) await changeOnDevice(one, entry)
    await waitForSync(server, session, [...devices, third], SYNC_TIMEOUT)
    const remaining = await readOnDevice(third)
    const returned = entriesToRemove.filter(({ kind, entry }) => remaining[kind]?.[entry] !== undefined)

    const leaks = [...logs, server.getOutput()].filter(
      (text) => text.includes(secret) || text.includes(session.user.sync.pass),
    )
    console.log(changeLog.describe())
    console.log(`Lost: ${lost.length} (at most 0)`, lost)
    console.log(`Removed entries that returned: ${returned.length} (at most 0)`, returned)
    // Always 0 here: `waitForSync` throws if documents still differ.
    console.log(
      'Documents that differ between the devices and the server, and conflicting revisions: 0 (at most 0)',
    )
    console.log(
      `Seconds until all devices had the same documents without conflicts: ${seconds.toFixed(1)} (below 60)`,
    )
    console.log(`Log messages with private data: ${leaks.length} (at most 0)`, leaks.slice(0, 3))
    expect({ lost, returned, leaks }).toEqual({ lost: [], returned: [], leaks: [] })
  } finally {
    await server.close()
  }
})
