import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createAgentConfig } from '@/data/agent/agentConfigBuilder'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { agentEvents } from '@/data/agent/agentEvents'
import { DataFlow } from '@/data/agent/DataFlow'
import { createAuthorizedFetch } from '@/data/agent/documentServer'
import type { Pouch } from '@/data/agent/loadPouch'
import { openDatabaseForTest, openTestPouch } from '@/data/agent/openDatabaseForTest'
import { tabChannel } from '@/data/agent/tabChannel'
import { copyUnsentDocuments } from '@/data/agent/unsentDocuments'
import { changeDocument } from '@/data/documents/changeDocument'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const events = {
  start_sync_finished: vi.fn(),
  on_complete_data: vi.fn(),
  update_received: vi.fn(),
  update_sent: vi.fn(),
}
const complete = { push: { ok: true, status: 'complete' }, pull: { ok: true, status: 'complete' } }
const fetchSpy = vi.spyOn(window, 'fetch')
let flow: DataFlow
let server: Pouch

beforeEach(() => {
  fetchSpy.mockImplementation(async () => new Response('{}'))
  agentEvents.on('start_sync_finished', events.start_sync_finished)
  agentEvents.on('on_complete_data', events.on_complete_data)
  agentEvents.on('update_received', events.update_received)
  agentEvents.on('update_sent', events.update_sent)
  server = openTestPouch()
})

afterEach(() => {
  flow.stop()
  agentEvents.off('start_sync_finished', events.start_sync_finished)
  agentEvents.off('on_complete_data', events.on_complete_data)
  agentEvents.off('update_received', events.update_received)
  agentEvents.off('update_sent', events.update_sent)
  vi.clearAllMocks()
})

const createConfig = (cookieAuth: boolean) =>
  createAgentConfig({ enabled: true, url: 'https://documents.test', cookieAuth })

function createFlow(storedOwner = 'ann', config = createConfig(false)) {
  config.cred = { user: 'ann', pass: 'secret', prefix: 'sample-' }
  const database = openDatabaseForTest()
  flow = new DataFlow({
    id: '0',
    config,
    database,
    openRemote: () => server,
    readStoredOwner: () => storedOwner,
  })
  return database
}

test('the first replication exchanges all documents, and later changes are replicated automatically', async () => {
  const database = createFlow()
  // The device has counted more changes than the server.
  for (const modifiedAt of [1, 2, 3]) await changeDocument(database, 'tags-here', () => ({ modifiedAt }))
  await server.put({ _id: 'tags-there_ann' })
  expect(await flow.start()).toMatchObject(complete)
  expect(fetchSpy.mock.lastCall?.[0]).toBe('https://documents.test/sample-user_ann_rw')
  expect(await server.get('tags-here_ann')).toBeTruthy()
  expect(events.start_sync_finished).toHaveBeenCalledExactlyOnceWith('user_rw')
  expect(events.update_received.mock.lastCall?.[0].docs).toMatchObject([{ _id: 'tags-there_ann' }])
  expect(document.body.getAttribute('data-sync-user_rw')).toBe('started')

  const reportToOtherTabs = vi.spyOn(tabChannel, 'announceChanges')
  await server.put({ _id: 'tags-later_ann' })
  await expect.poll(() => events.update_received.mock.calls.length).toBe(2)
  expect(reportToOtherTabs).toHaveBeenCalledWith(database.name, ['tags-later_ann'])
  expect(await database.get('tags-later')).toBeTruthy()
  expect(events.on_complete_data).not.toHaveBeenCalled()
})

test('a replication that is replaced by a newer one returns the result of the newer one', async () => {
  createFlow()
  const results = await Promise.all([flow.start(), flow.promiseSync()])
  expect(results).toMatchObject([complete, complete])
  expect(events.on_complete_data).toHaveBeenCalledOnce()
})

test('a replication reads only those changes on the server that the last one has not read', async () => {
  const database = createFlow()
  const starts: unknown[] = []
  const readChanges = server.changes.bind(server)
  const recordStart = (options: PouchDB.Core.ChangesOptions) => {
    starts.push(options.since)
    return readChanges(options)
  }
  Object.assign(server, { changes: recordStart })
  const receive = async (id: string) => {
    await server.put({ _id: id })
    await expect.poll(() => database.pouch.get(id).catch(() => undefined)).toBeDefined()
  }
  await flow.start()
  await receive('tags-1_ann')
  await flow.promiseSync()
  await receive('tags-2_ann')
  starts.length = 0
  await flow.promiseSync()
  expect(starts[0]).toBe(1)
})

const tags = (rev: string, id: number) => ({
  _id: 'tags-b1_ann',
  _rev: rev,
  type: 'tags',
  values: [{ id }],
})

test('if the page was closed before it had merged the changes of two devices, the next page merges and sends them', async () => {
  const database = createFlow()
  for (const revision of [tags('1-a', 1), tags('1-b', 2)]) {
    await database.bulkDocs([revision], { new_edits: false })
  }
  await flow.start()
  expect(await server.get('tags-b1_ann')).toMatchObject({ values: [{ id: 1 }, { id: 2 }] })
})

test('a document that was changed on two devices is merged when it arrives, and sent back', async () => {
  const database = createFlow()
  await database.bulkDocs([tags('1-a', 1)], { new_edits: false })
  await server.bulkDocs([tags('1-b', 2)], { new_edits: false })
  await flow.start()
  expect(events.update_received.mock.lastCall?.[0].docs).toMatchObject([{ values: [{ id: 1 }, { id: 2 }] }])
  await expect
    .poll(() => server.get('tags-b1_ann', { conflicts: true }))
    .toEqual(await database.pouch.get('tags-b1_ann', { conflicts: true }))
})

test('a revision from the server that this device has already replaced is not reported', async () => {
  const database = createFlow()
  const { rev } = await database.put({ _id: 'tags-b1' })
  await server.bulkDocs([{ _id: 'tags-b1_ann', _rev: rev }], { new_edits: false })
  await database.put({ _id: 'tags-b1', _rev: rev, modifiedAt: 2 })
  await flow.start()
  expect(await server.get('tags-b1_ann')).toMatchObject({ modifiedAt: 2 })
  expect(events.update_received).not.toHaveBeenCalled()
})

test('copyUnsentDocuments copies a document that was saved after the replication, but not one that was sent before', async () => {
  const database = createFlow()
  await database.put({ _id: 'tags-sent' })
  await server.put({ _id: 'tags-received_ann' })
  await flow.start()
  await server.put({ _id: 'tags-live_ann' })
  await expect.poll(() => events.update_received.mock.calls.length).toBe(2)
  await database.put({ _id: 'tags-live-too' })
  await expect.poll(() => server.get('tags-live-too_ann').catch(() => undefined)).toBeDefined()
  flow.stop()
  await database.put({ _id: 'tags-unsent' })
  const copy = openTestPouch()
  const listUnsent = async () => {
    expect(await copyUnsentDocuments(database.pouch, () => copy)).toBe(true)
    return (await copy.allDocs()).rows.map(({ id }) => id)
  }
  expect(await listUnsent()).toContain('tags-unsent_ann')
  expect(await listUnsent()).not.toContain('tags-sent_ann')
})

function refuseNextDocument(id: string): void {
  const refusal = { id, error: true, name: 'forbidden' }
  vi.spyOn(server, 'bulkDocs').mockResolvedValueOnce([refusal] as never)
}

test('copyUnsentDocuments returns false if the server has refused a document, because it is then unknown what was sent', async () => {
  const database = createFlow()
  await database.put({ _id: 'tags-refused' })
  refuseNextDocument('tags-refused_ann')
  await flow.start()
  await expect.poll(() => copyUnsentDocuments(database.pouch, openTestPouch)).toBe(false)
})

/** So many days that the total is only sent by complete pushes. */
const activity = Array.from({ length: 2000 }, (_day, index) => ({ date: `day ${index}` }))

test('copyUnsentDocuments also returns false if the server has refused a large total', async () => {
  const database = createFlow()
  await flow.start()
  refuseNextDocument('useractivity-ann_ann')
  await database.put({ _id: 'useractivity-ann', type: 'userActivity', ...{ activity } })
  await expect.poll(() => copyUnsentDocuments(database.pouch, openTestPouch)).toBe(false)
})

test('a large total that was just sent waits for the next complete push, and is sent when the page is hidden or the next run starts', async () => {
  const database = createFlow()
  const saveActivity = async (goal: number) => {
    const stored = await database.pouch.get('useractivity-ann_ann').catch(() => undefined)
    await database.put({ ...stored, _id: 'useractivity-ann', type: 'userActivity', ...{ activity, goal } })
  }
  const loadSentGoal = () =>
    server.get<{ goal?: number }>('useractivity-ann_ann').then(
      ({ goal }) => goal,
      () => 0,
    )
  const sendNote = async (id: string) => {
    await database.put({ _id: id })
    await expect.poll(() => server.get(`${id}_ann`).catch(() => undefined)).toBeDefined()
  }
  await flow.start()
  await saveActivity(1)
  await expect.poll(loadSentGoal).toBe(1)

  await saveActivity(2)
  await sendNote('tags-first')
  expect(await loadSentGoal()).toBe(1)
  // A sign-out without a connection must keep what still waits.
  const copy = openTestPouch()
  await copyUnsentDocuments(database.pouch, () => copy)
  expect(await copy.get('useractivity-ann_ann')).toMatchObject({ goal: 2 })
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockRestore()
  await expect.poll(loadSentGoal).toBe(2)

  await saveActivity(3)
  await sendNote('tags-second')
  expect(await loadSentGoal()).toBe(2)
  await flow.promiseSync()
  expect(await loadSentGoal()).toBe(3)
})

/** The browser closes the database, and the next change opens it again. */
async function reopen(database: AgentDatabase, id: string): Promise<void> {
  const error = Object.assign(new Error('closing'), { name: 'InvalidStateError' })
  vi.spyOn(database.pouch, 'put').mockRejectedValueOnce(error)
  await database.put({ _id: id })
}

test('changes are still sent after the browser has closed the database', async () => {
  const database = createFlow()
  await flow.start()
  await reopen(database, 'tags-later')
  await expect.poll(() => server.get('tags-later_ann').catch(() => undefined)).toBeDefined()
})

test('if the browser closes the database again and again, because the device is full, replications start with growing pauses, which have a random part', async () => {
  const database = createFlow()
  await flow.start()
  const startReplication = vi.spyOn(flow, 'promiseSync').mockResolvedValue(undefined)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(Math, 'random').mockReturnValue(0.25)
  for (const [index, pause] of [1250, 2500, 5000].entries()) {
    await reopen(database, `tags-${index}`)
    vi.advanceTimersByTime(pause - 1)
    expect(startReplication).toHaveBeenCalledTimes(index)
    vi.advanceTimersByTime(1)
    expect(startReplication).toHaveBeenCalledTimes(index + 1)
  }
})

test('a failed replication is repeated immediately when the device is online again', async () => {
  createFlow()
  fetchSpy.mockImplementationOnce(async () => new Response('', { status: 503 }))
  expect(await flow.start()).toBeInstanceOf(Error)
  OnlineStatusMonitor.setOffline()
  OnlineStatusMonitor.setOnline()
  await expect.poll(() => events.on_complete_data.mock.calls.length).toBe(1)
})

test('a failed replication is repeated soon, even if the device was never offline', async () => {
  createFlow()
  fetchSpy.mockImplementationOnce(async () => new Response('', { status: 503 }))
  expect(await flow.start()).toBeInstanceOf(Error)
  await expect.poll(() => events.on_complete_data.mock.calls.length).toBe(1)
})

test('after the document server has ended the session early, the next replication signs in again', async () => {
  const config = createConfig(true)
  createFlow('ann', config)
  const countSignIns = () => fetchSpy.mock.calls.filter(([url]) => String(url).endsWith('/_session')).length
  await flow.start()
  await flow.promiseSync()
  expect(countSignIns()).toBe(1)

  fetchSpy.mockImplementationOnce(async () => new Response('', { status: 401 }))
  await createAuthorizedFetch(config)(config.url)
  await flow.promiseSync()
  expect(countSignIns()).toBe(2)
})

test('nothing is sent if the documents on the device belong to another user', async () => {
  createFlow('ben')
  expect(await flow.start()).toBeUndefined()
  expect(fetchSpy).not.toHaveBeenCalled()
})
