import { deleteDB, openDB } from 'idb'
import { beforeEach, expect, test, vi } from 'vitest'
import { createContextForTest } from '@/core/configuration/createContextForTest'
import type { StoredDocument } from '@/core/StoredDocument'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { agentEvents } from '@/data/agent/agentEvents'
import { agentStorage } from '@/data/agent/agentStorage'
import { saveOwner } from '@/data/agent/documentOwner'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { saveSentState } from '@/data/agent/unsentDocuments'
import { changeDocument } from '@/data/documents/changeDocument'
import { runInQueue } from '@/data/documents/documentQueues'
import { createWaitingStates, listWaitingSetNames } from '@/data/waitingStates'

const { db, initStorage, logout, fillStorage } = agentStorage

/** Each test has its own owners, so that it finds no documents of an earlier test. */
let count = 0
let owners: [ann: string, ben: string]

beforeEach(async () => {
  agentStorage.init(createContextForTest())
  owners = [`ann${Date.now()}${count}`, `ben${Date.now()}${count}`]
  count++
})

const save = (id: string) => changeDocument(db.userRW(), id, () => ({ type: 'note' }))
const getStoredIds = async () => (await db.userRW().getAll()).map(({ _id }) => _id)

test('databases are closed until an owner is set, and guests have separate databases', async () => {
  const [ann] = owners
  expect(db.userRW).toThrow('offline storage is not initialized')
  await initStorage(ann, true)
  expect(db.userRW().name).toBe('qor-masteruser_rw_guest')
  await save('tags-guest')
  await initStorage(ann)
  expect(db.userRW().name).toBe('qor-masteruser_rw')
  expect(await getStoredIds()).toEqual([])
  await initStorage(ann, true)
  expect(await getStoredIds()).toContain('tags-guest')
})

test('databases are opened once for each owner, and keep their documents if local storage is lost', async () => {
  const [ann] = owners
  const opened = vi.fn()
  agentEvents.on('init', opened)
  expect(initStorage(ann)).toBe(initStorage(ann))
  await initStorage(ann)
  await save('tags-1')
  expect(opened).toHaveBeenCalledExactlyOnceWith(ann)
  agentEvents.off('init', opened)

  localStorage.clear()
  agentStorage.init(createContextForTest())
  await initStorage(ann)
  expect(await getStoredIds()).toEqual(['tags-1'])
})

const saveDraft = (owner: string) =>
  createWaitingStates('drafts').put(owner, 'b1', 'A note', (_stored, draft) => draft)

test("a user's unsent documents are kept while another user is signed in, unless the sign-out discards them", async () => {
  const [ann, ben] = owners
  await initStorage(ann)
  await save('tags-ann')
  await saveDraft(ann)
  await logout()
  expect(db.userRW).toThrow('offline storage is not initialized')

  await initStorage(ben)
  expect(await getStoredIds()).toEqual([])
  await save('tags-ben')
  await logout()

  await initStorage(ann)
  expect(await getStoredIds()).toEqual(['tags-ann'])
  expect(await listWaitingSetNames(ann)).toEqual(['drafts'])
  await logout(false, { discard: true })
  await initStorage(ann)
  expect(await getStoredIds()).toEqual([])
  await initStorage(ben)
  expect(await getStoredIds()).toEqual(['tags-ben'])
})

test('after the sign-out of a deleted account, nothing of it is left on the device', async () => {
  const [ann, guest] = owners
  await initStorage(guest, true)
  await save('tags-guest')
  pendingGuestWork.save({ owner: ann, withGuest: true })
  await initStorage(ann)
  await agentStorage.moveGuestWork({ id: ann })
  await saveDraft(ann)
  await logout(false, { discard: true })
  const databases = await indexedDB.databases()
  expect(databases.filter(({ name }) => name?.includes(ann))).toEqual([])
  expect(await listWaitingSetNames(ann)).toEqual([])
})

test('a sign-out without a connection keeps only the documents that the server does not have', async () => {
  const [ann] = owners
  await initStorage(ann)
  await save('tags-sent')
  const { pouch } = db.userRW()
  await saveSentState(pouch, { sequence: Number((await pouch.info()).update_seq) })
  await save('tags-unsent')
  await logout()
  await initStorage(ann)
  expect(await getStoredIds()).toEqual(['tags-unsent'])
})

const saveUnsent = (database: AgentDatabase) =>
  changeDocument(database, 'tags-unsent', () => ({ type: 'note' }))

test.each<[string, (database: AgentDatabase) => unknown]>([
  [
    'it cannot be copied',
    async (database) => {
      await saveUnsent(database)
      vi.spyOn(database.pouch, 'changes').mockRejectedValue(new Error('no space') as never)
    },
  ],
  [
    'the server has refused it',
    async (database) => {
      await saveUnsent(database)
      const sequence = Number((await database.info()).update_seq)
      // At the same time, as in two tabs.
      const states = [{ isRefused: true }, { sequence }]
      await Promise.all(states.map((state) => saveSentState(database.pouch, state)))
    },
  ],
  [
    'it is still being saved',
    (database) => void runInQueue('request', () => PromiseUtils.wait(500).then(() => saveUnsent(database))),
  ],
])('a sign-out does not delete an unsent document if %s', async (_title, prepare) => {
  const [ann] = owners
  await initStorage(ann)
  await saveSentState(db.userRW().pouch, { sequence: 0 })
  await prepare(db.userRW())
  await logout()
  vi.restoreAllMocks()
  await initStorage(ann)
  expect(await getStoredIds()).toEqual(['tags-unsent'])
})

test('after a sign-out that was interrupted, the next user does not get copies of documents of the previous one', async () => {
  const [ann, ben] = owners
  await initStorage(ann)
  await db.query().put({ _id: 'class-of-ann' })
  await initStorage(ben)
  expect(await db.query().getAll()).toEqual([])
})

test('a change that is still being saved when another user signs in is kept for its user', async () => {
  const [ann, ben] = owners
  await initStorage(ann)
  const database = db.userRW()
  void runInQueue('request', () => PromiseUtils.wait(500).then(() => saveUnsent(database)))
  await initStorage(ben)
  expect(await getStoredIds()).toEqual([])
  await initStorage(ann)
  expect(await getStoredIds()).toEqual(['tags-unsent'])
})

test('nothing is saved after another tab has given the database to another user', async () => {
  const [ann, ben] = owners
  await initStorage(ann)
  const { pouch } = db.userRW()
  await saveOwner(pouch, ben)
  // The browser has closed the database, so it is opened again.
  const error = Object.assign(new Error('closing'), { name: 'InvalidStateError' })
  vi.spyOn(pouch, 'put').mockRejectedValueOnce(error)
  await expect(save('tags-ann')).rejects.toThrow('offline storage is not initialized')
})

test('a tab shows what another tab has saved', async () => {
  const [ann] = owners
  await initStorage(ann)
  // Sends back what this tab reports, as another tab does when it saves the same document.
  const otherTab = new BroadcastChannel('written documents')
  otherTab.onmessage = ({ data }) => otherTab.postMessage(data)
  const received = vi.fn()
  agentEvents.on('update_received', received)
  await save('tags-1')
  await expect.poll(() => received.mock.lastCall?.[0].docs).toMatchObject([{ _id: `tags-1_${ann}` }])
  agentEvents.off('update_received', received)
  otherTab.close()
})

test('an account gets the work of the guest who signs in, but not that of later guests', async () => {
  const [ann, guest] = owners
  await initStorage(guest, true)
  await save('tags-own')
  pendingGuestWork.save({ owner: ann, withGuest: true })
  await initStorage(ann)
  await agentStorage.moveGuestWork({ id: ann })
  // The page is closed before the work is merged.
  await initStorage(`later-${guest}`, true)
  await save('tags-later')
  await initStorage(ann)
  await agentStorage.moveGuestWork({ id: ann })
  vi.spyOn(db.userRW(), 'put').mockRejectedValueOnce(new Error('no space'))
  await expect(agentStorage.mergeGuestWork()).rejects.toThrow('no space')
  // The next start continues.
  expect(await agentStorage.moveGuestWork({ id: ann })).toBe(true)
  await agentStorage.mergeGuestWork()
  expect(await getStoredIds()).toEqual(['tags-own'])
})

test('a sign-out deletes no documents of a guest who arrives before it has finished', async () => {
  const [ann, guest] = owners
  await initStorage(guest, true)
  await save('tags-guest')
  await initStorage(ann)
  await Promise.all([logout(), initStorage(guest, true)])
  expect(await getStoredIds()).toContain('tags-guest')
})

test('databases are opened even if another tab never releases its lock', async () => {
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort())
  expect(await initStorage(owners[0])).toEqual({ initialized: true })
  timeout.mockRestore()
})

test('documents from the server do not replace changed or deleted ones on the device', async () => {
  const [ann] = owners
  await initStorage(ann)
  await save('tags-changed')
  await save('tags-removed')
  await changeDocument(db.userRW(), 'tags-removed', () => ({ _deleted: true }))
  const filled = vi.fn()
  agentEvents.on('init_data_filled', filled)
  const docs = ['tags-changed', 'tags-removed', 'tags-new'].map((id) => ({
    doc: { _id: `${id}_${ann}`, _rev: '9-a', type: 'server' } satisfies StoredDocument,
  }))
  await fillStorage(docs)
  agentEvents.off('init_data_filled', filled)
  expect(await db.userRW().getAll()).toMatchObject([
    { _id: 'tags-changed', type: 'note' },
    { _id: 'tags-new', type: 'server', _rev: '9-a' },
  ])
  expect(filled).toHaveBeenCalledWith([
    { _id: `tags-changed_${ann}`, type: 'note' },
    { _id: `tags-new_${ann}`, type: 'server' },
  ])
})

test('the user info keeps stored fields that the new user record lacks', async () => {
  await initStorage(owners[0])
  await agentStorage.setUserInfo({ id: 'u1', name: 'Ann', email: 'ann@example.org', passwordHash: 'x' })
  await agentStorage.setUserInfo({ userId: 'u1', name: 'Anna', studentRole: true })
  expect(await db.user().get('login-info')).toMatchObject({
    id: 'u1',
    name: 'Anna',
    hasPassword: true,
    roles: ['student'],
  })
})

/** Leaves an empty database, as a browser does if the page is closed while the database is created. */
async function removeObjectStores(name: string): Promise<void> {
  await deleteDB(`_pouch_${name}`)
  ;(await openDB(`_pouch_${name}`, 5)).close()
}

test('damaged documents and databases are repaired without losing documents', async () => {
  const [ann] = owners
  await initStorage(ann)
  await agentStorage.setUserInfo({ id: ann, name: 'Ann' })
  await save('tags-1')
  const { pouch } = db.userRW()
  // If this checkpoint stayed, the replication would not load the lost documents again.
  await pouch.put({ _id: '_local/checkpoint' })
  const damage = async (name: string, objectStore: string, id: string): Promise<void> => {
    const database = await openDB(`_pouch_${name}`)
    await database.put(objectStore, { ...(await database.get(objectStore, id)), data: '{"id":' })
    database.close()
  }
  await damage(pouch.name, 'document-store', `tags-1_${ann}`)
  await damage(db.user().name, 'document-store', 'login-info')
  await removeObjectStores(db.query().name)

  agentStorage.init(createContextForTest())
  await initStorage(ann)
  expect(await getStoredIds()).toEqual(['tags-1'])
  await expect(db.userRW().pouch.get('_local/checkpoint')).rejects.toMatchObject({ status: 404 })
  await save('tags-1')
  expect(await db.user().get('login-info')).toMatchObject({ name: 'Ann' })
  expect(await db.query().getAll()).toEqual([])
})

test("a user's documents open even if the databases for guests and for unsent documents have no object stores", async () => {
  const [ann] = owners
  await removeObjectStores('qor-masteruser_rw_guest')
  await removeObjectStores(`qor-masterunsent_${ann}`)
  await initStorage(ann)
  pendingGuestWork.save({ owner: ann, withGuest: true })
  expect(await agentStorage.moveGuestWork({ id: ann })).toBe(true)
})

test('a course id that contains a path is rejected', async () => {
  await initStorage(owners[0])
  const course = db.course((id) => `course_${id}`)
  expect(() => course('../user_rw')).toThrow('invalid database name')
})
