import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { waitForSync } from '../journeys/documents/waitForSync'
import { useDocumentsPage, type Device } from '../journeys/documents/useDocumentsPage'
import { createRandom } from '../sample/library/createRandom'
import { ChangeLog } from './soak/ChangeLog'
import type { Change, makeChange, readEntries } from './soak/makeChange'
import { openSoakServer } from './soak/openSoakServer'

const CHANGES = Number(process.env.SOAK_CHANGES ?? 500)
const CLOCK_AHEAD = 7 * 60_000
const KEPT_ENTRIES = 8
/** In ms. */
const MAX_PAUSE = 700
const SYNC_TIMEOUT = 60_000
const kinds =
  'notes categories hashtags bookmarks favourites progress compilations settings classes recent goals'
const removable = ['bookmarks', 'favourites', 'compilations']
/** Is part of every value that the user writes. It must not appear in any log. */
const secret = 'whispered'

const documents = useDocumentsPage()
const module = '/bench/soak/makeChange.ts'

const seed = Number(process.env.SOAK_SEED ?? Math.floor(Math.random() * 2 ** 31))

/** Returns a random change. Some entries are only changed, others are also removed and added again. */
function createRandomChange(random: () => number, token: string): Change {
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)] as T
  const kind = pick(kinds.split(' '))
  const value = `${secret}-${token}`
  const prefix = kind === 'compilations' ? 'compitem-' : ''
  if (removable.includes(kind) && random() < 0.3) {
    const entry = `${prefix}passing${Math.floor(random() * 3)}`
    return { kind, entry, ...(random() < 0.5 && { value: kind === 'bookmarks' ? entry : value }) }
  }
  const isSingle = kind === 'bookmarks' || kind === 'progress'
  return { kind, entry: isSingle ? value : `${prefix}${Math.floor(random() * KEPT_ENTRIES)}`, value }
}

test('no change is lost when connections, devices and the server fail', async () => {
  console.log(`Seed ${seed} (repeat with SOAK_SEED=${seed})`)
  const backEnd = await documents.startBackEnd()
  const server = await openSoakServer()
  const { session } = server
  const logs: string[] = []
  const changeLog = new ChangeLog()
  let isRunning = true

  async function open(clockAhead = 0): Promise<Device> {
    const device = await backEnd.openDevice(clockAhead)
    device.page.on('console', (message) => logs.push(message.text()))
    await server.serve(device.page.context())
    return device
  }

  const change = (device: Device, drawn: Change): ReturnType<typeof makeChange> =>
    device.page.evaluate(`import('${module}').then((module) => module.makeChange(${JSON.stringify(drawn)}))`)

  const read = (device: Device): ReturnType<typeof readEntries> =>
    device.page.evaluate(`import('${module}').then((module) => module.readEntries())`)

  async function makeChanges(device: Device, name: string, random: () => number): Promise<void> {
    for (let at = 0; at < CHANGES; at += 1) {
      const drawn = createRandomChange(random, `${name}${at}`)
      changeLog.add(drawn, await change(device, drawn).catch(() => undefined))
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
    const pause = () => wait(1000 + random() * 2000)
    const one = () => devices[random() < 0.5 ? 0 : 1] as Device
    const goOffline = async (chosen: Device[]) => {
      await Promise.all(chosen.map((device) => device.setOffline(true)))
      await pause()
      await Promise.all(chosen.map((device) => device.setOffline(false)))
    }
    const makeUnavailable = async (state: 'unavailable' | 'afterBatch') => {
      server.setAvailability(state)
      await pause()
      server.setAvailability('available')
    }
    const failures = [
      () => goOffline([one()]),
      () => goOffline(devices),
      () => makeUnavailable('unavailable'),
      () => makeUnavailable('afterBatch'),
      async () => server.loseNextResponse(),
      () => reload(one()),
      () => server.restart(),
    ]
    while (isRunning) {
      await pause()
      await failures[Math.floor(random() * failures.length)]?.()
    }
  }

  try {
    const devices = await Promise.all([open(), open(CLOCK_AHEAD)])
    const [one, two] = devices
    await Promise.all(devices.map((device) => device.signIn(session)))
    const compilation = { _id: 'compilation-soak', title: 'Soak' }
    await one.request('post', 'Compilations', 'persistCompilation', { compilation })
    await waitForSync(server, session, devices)

    const breaking = causeFailures(devices, createRandom(seed))
    await Promise.all([
      makeChanges(one, 'a', createRandom(seed + 1)),
      makeChanges(two, 'b', createRandom(seed + 2)),
    ])
    isRunning = false
    await breaking

    const start = performance.now()
    await waitForSync(server, session, devices, SYNC_TIMEOUT)
    const seconds = (performance.now() - start) / 1000
    const third = await open()
    await third.signIn(session, { startWithInitData: true })
    await waitForSync(server, session, [...devices, third], SYNC_TIMEOUT)
    const found = await read(third)
    const lost = changeLog.findLost(found)

    // Both devices have all changes now, so an entry that one of them removes must not return.
    const removed = removable.map((kind) => ({ kind, entry: Object.keys(found[kind] ?? {})[0] ?? '' }))
    for (const each of removed) await change(one, each)
    await waitForSync(server, session, [...devices, third], SYNC_TIMEOUT)
    const left = await read(third)
    const returned = removed.filter(({ kind, entry }) => left[kind]?.[entry] !== undefined)

    const leaks = [...logs, server.output()].filter(
      (text) => text.includes(secret) || text.includes(session.user.sync.pass),
    )
    console.log(changeLog.describe())
    console.log(`Lost: ${lost.length} (0)`, lost)
    console.log(`Removed entries that returned: ${returned.length} (0)`, returned)
    console.log('Documents that differ between the devices and the server, and conflicting revisions: 0 (0)')
    console.log(
      `Seconds until all devices had the same documents without conflicts: ${seconds.toFixed(1)} (below 60)`,
    )
    console.log(`Log messages with private data: ${leaks.length} (0)`, leaks.slice(0, 3))
    expect({ lost, returned, leaks }).toEqual({ lost: [], returned: [], leaks: [] })
  } finally {
    await server.close()
  }
})
