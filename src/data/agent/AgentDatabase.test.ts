import PouchDB from 'pouchdb-browser'
import { expect, test, vi } from 'vitest'
import { openDatabaseForTest, openTestPouch } from '@/data/agent/openDatabaseForTest'

const id = 'usernotes-b1'

test('callers see ids without the suffix that the stored ones end in', async () => {
  const database = openDatabaseForTest()
  const document = { _id: id, type: 'a' }
  expect(await database.put(document)).toMatchObject({ ok: true, id })
  expect(document._id).toBe(`${id}_ann`)
  expect(await database.get(id)).toMatchObject({ _id: id, type: 'a' })
  expect(await database.getByKeys([id, 'missing'])).toMatchObject([{ _id: id }])
  expect(await database.allDocs({ startkey: 'u' })).toMatchObject({ rows: [{ id, key: id }], total_rows: -1 })
  expect((await database.pouch.allDocs()).rows).toMatchObject([{ id: `${id}_ann` }])
})

test('a document from before there were suffixes is found, changed and removed', async () => {
  const database = openDatabaseForTest()
  await database.bulkDocs([{ _id: id, type: 'old' }])
  const found = await database.get(id)
  expect(found).toMatchObject({ _id: id, type: 'old' })
  await database.put({ ...found, type: 'new' })
  const changed = await database.get(id)
  expect(changed.type).toBe('new')
  await database.put({ ...changed, _deleted: true })
  await expect(database.get(id)).rejects.toMatchObject({ status: 404 })
})

test('a failure names the operation and the document, and nothing that was to be stored', async () => {
  const database = openDatabaseForTest()
  await database.put({ _id: id })
  const failure = await database.put({ _id: id, type: 'secret' }).catch((error) => error)
  expect(failure).toMatchObject({ status: 409, name: 'conflict', fnName: 'put' })
  expect(JSON.stringify(failure)).not.toContain('secret')
})

test('on the phone a long list of keys goes out in groups, and the rows come in its order', async () => {
  const database = openDatabaseForTest({ maxKeys: 2 })
  const keys = ['e', 'd', 'c', 'b', 'a']
  await database.bulkDocs(keys.map((key) => ({ _id: `${key}_ann` })))
  const read = vi.spyOn(database.pouch, 'allDocs')
  const { rows } = await database.allDocs({ keys })
  expect(rows.map((row) => row.id)).toEqual(keys)
  expect(read).toHaveBeenCalledTimes(3)
})

test('a browser that has closed the database for good gets it opened again', async () => {
  const requests = vi.spyOn(indexedDB, 'open')
  const { name } = openTestPouch()
  const database = openDatabaseForTest({ open: () => new PouchDB(name) })
  await database.put({ _id: id })
  const connections: IDBDatabase[] = requests.mock.results.map(({ value }) => value.result)
  connections.find((connection) => connection.name.endsWith(name))?.close()
  const reads = [database.get(id), database.byId(id), database.put({ _id: 'new' })]
  expect(await Promise.all(reads)).toMatchObject([{ _id: id }, { _id: id }, { ok: true }])
})

test('a database that another owner has taken over meanwhile is never written to', async () => {
  const closed = openTestPouch()
  vi.spyOn(closed, 'put').mockRejectedValue(
    Object.assign(new Error('closing'), { name: 'InvalidStateError' }),
  )
  const taken = openTestPouch()
  const open = vi.fn().mockReturnValueOnce(closed).mockReturnValue(taken)
  const database = openDatabaseForTest({ open, checkOwner: () => Promise.reject(new Error('taken')) })
  for (const type of ['first', 'second'])
    await expect(database.put({ _id: id, type })).rejects.toThrow('taken')
  expect((await taken.allDocs()).rows).toEqual([])
})

const openWithServer = (server = openTestPouch()) => {
  const options = { customDbName: 'public', suffix: '', addsSuffix: false }
  return {
    server,
    database: openDatabaseForTest({ ...options, server: { open: () => server, maxAge: 120000 } }),
  }
}

test('missing documents come from the server and stay on the device', async () => {
  const { server, database } = openWithServer()
  await server.bulkDocs([{ _id: 'a', type: '1' }, { _id: 'a2' }])
  expect(await database.byId('a')).toMatchObject({ type: '1', last_update: expect.any(Number) })
  await expect.poll(() => database.getByKeys(['a'])).toHaveLength(1)
  expect(await database.byPrefix('a', true)).toHaveLength(2)
  expect(await database.byId('missing')).toBeNull()
})

test('without the server an incomplete local result is the answer', async () => {
  const { server, database } = openWithServer()
  await database.put({ _id: 'a' })
  vi.spyOn(server, 'allDocs').mockRejectedValue(Object.assign(new Error('down'), { status: 503 }))
  expect(await database.byIds(['a', 'b'])).toMatchObject([{ _id: 'a' }])
})

test.each([
  { age: 110000, refreshed: false },
  { age: 130000, refreshed: true },
])('a copy of $age ms answers at once; refreshed: $refreshed', async ({ age, refreshed }) => {
  const { server, database } = openWithServer()
  await server.put({ _id: 'a', type: 'new' })
  await database.put({ _id: 'a', type: 'old', last_update: Date.now() - age })
  const read = vi.spyOn(server, 'allDocs')
  expect(await database.byPrefix('a')).toMatchObject([{ type: 'old' }])
  expect(read).toHaveBeenCalledTimes(refreshed ? 1 : 0)
  if (refreshed) await expect.poll(() => database.get('a')).toMatchObject({ type: 'new' })
})
