import { deleteDB, openDB } from 'idb'
import { beforeEach, expect, test, vi } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { StoredDocument } from '@/core/StoredDocument'
import { agentEvents } from '@/data/agent/agentEvents'
import { agentStorage } from '@/data/agent/agentStorage'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { saveSentState } from '@/data/agent/unsentDocuments'
import { changeDocument } from '@/data/documents/changeDocument'

const { db, initStorage, logout, fillStorage } = agentStorage

const context = {
  parameters: BuiltInConfiguration,
  serverUrl: '/',
  downloadUrl: '/',
  mode: 'reader',
  systemLanguage: 'en',
  assetStretagy: 'offlineSource',
  initErrors: [],
} as const

/** Every test has owners of its own, so that none meets what another one left. */
let count = 0
let owners: [ann: string, ben: string]

beforeEach(async () => {
  agentStorage.init({ ...context, initErrors: [] })
  owners = [`ann${Date.now()}${count}`, `ben${Date.now()}${count}`]
  count++
})

const write = (id: string) => changeDocument(db.userRW(), id, () => ({ type: 'note' }))
const storedIds = async () => (await db.userRW().getAll()).map(({ _id }) => _id)

test('nothing is open before an owner is known, and guests have databases of their own', async () => {
  const [ann] = owners
  expect(db.userRW).toThrow('offline storage is not initialized')
  await initStorage(ann, true)
  expect(db.userRW().name).toBe('qor-masteruser_rw_guest')
  await write('tags-guest')
  await initStorage(ann)
  expect(db.userRW().name).toBe('qor-masteruser_rw')
  expect(await storedIds()).toEqual([])
  await initStorage(ann, true)
  expect(await storedIds()).toContain('tags-guest')
})

test('the same owner gets the first answer again, and finds everything whatever the browser forgot', async () => {
  const [ann] = owners
  const opened = vi.fn()
  agentEvents.on('init', opened)
  expect(initStorage(ann)).toBe(initStorage(ann))
  await initStorage(ann)
  await write('tags-1')
  expect(opened).toHaveBeenCalledExactlyOnceWith(ann)
  agentEvents.off('init', opened)

  localStorage.clear()
  agentStorage.init({ ...context, initErrors: [] })
  await initStorage(ann)
  expect(await storedIds()).toEqual(['tags-1'])
})

test('what could not be sent waits aside while another owner has the device', async () => {
  const [ann, ben] = owners
  await initStorage(ann)
  await write('tags-ann')
  await logout()
  expect(db.userRW).toThrow('offline storage is not initialized')

  await initStorage(ben)
  expect(await storedIds()).toEqual([])
  await write('tags-ben')
  await logout()

  await initStorage(ann)
  expect(await storedIds()).toEqual(['tags-ann'])
  await logout(false, { discard: true })
  await initStorage(ann)
  expect(await storedIds()).toEqual([])
  await initStorage(ben)
  expect(await storedIds()).toEqual(['tags-ben'])
})

test('without a server only what it lacks waits for its owner', async () => {
  const [ann] = owners
  await initStorage(ann)
  await write('tags-sent')
  const { pouch } = db.userRW()
  await saveSentState(pouch, { sequence: Number((await pouch.info()).update_seq) })
  await write('tags-waiting')
  await logout()
  await initStorage(ann)
  expect(await storedIds()).toEqual(['tags-waiting'])
})

test('a log-out takes nothing from whoever comes before it has ended', async () => {
  const [ann, guest] = owners
  await initStorage(guest, true)
  await write('tags-guest')
  await initStorage(ann)
  await Promise.all([logout(), initStorage(guest, true)])
  expect(await storedIds()).toContain('tags-guest')
})

test('another tab that keeps the documents for ever keeps nobody out', async () => {
  const waiting = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort())
  expect(await initStorage(owners[0])).toEqual({ initialized: true })
  waiting.mockRestore()
})

test('a dump brings only what the device never had, and announces what stands then', async () => {
  const [ann] = owners
  await initStorage(ann)
  await write('tags-changed')
  await write('tags-removed')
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

test('the info of a user keeps what only the stored one knows', async () => {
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

/** As a browser leaves a database that was closed while it was made. */
async function takeTables(name: string): Promise<void> {
  await deleteDB(`_pouch_${name}`)
  ;(await openDB(`_pouch_${name}`, 5)).close()
}

test('damaged documents and databases are mended, and what the device holds stays', async () => {
  const [ann] = owners
  await initStorage(ann)
  await agentStorage.setUserInfo({ id: ann, name: 'Ann' })
  await write('tags-1')
  const { pouch } = db.userRW()
  const damage = async (name: string, table: string, id: string): Promise<void> => {
    const database = await openDB(`_pouch_${name}`)
    await database.put(table, { ...(await database.get(table, id)), data: '{"id":' })
    database.close()
  }
  await damage(pouch.name, 'document-store', `tags-1_${ann}`)
  await damage(db.user().name, 'document-store', 'login-info')
  await takeTables(db.query().name)

  agentStorage.init({ ...context, initErrors: [] })
  await initStorage(ann)
  expect(await storedIds()).toEqual(['tags-1'])
  await write('tags-1')
  expect(await db.user().get('login-info')).toMatchObject({ name: 'Ann' })
  expect(await db.query().getAll()).toEqual([])
})

test('databases aside that have no tables keep nobody from his documents', async () => {
  const [ann] = owners
  await takeTables('qor-masteruser_rw_guest')
  await takeTables(`qor-masterunsent_${ann}`)
  await initStorage(ann)
  pendingGuestWork.save({ owner: ann, withGuest: true })
  expect(await agentStorage.moveGuestWork({ id: ann })).toBe(true)
})

test('an id that leads out of the databases opens none', async () => {
  await initStorage(owners[0])
  const course = db.course((id) => `course_${id}`)
  expect(() => course('../user_rw')).toThrow('invalid database name')
})
