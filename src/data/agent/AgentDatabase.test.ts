/*
 * Checks the database wrapper on real PouchDB databases: the ids it stores, the errors it reports,
 * how it recovers from a closed connection and how it fetches documents from a server.
 * `openDatabaseForTest` creates the wrapper, while `openTestPouch` supplies plain databases that
 * play the server, a closed database or that of another owner. Tests read `database.pouch` or the
 * plain databases directly to see what was really stored. Copies from the server can be saved
 * after a call has returned, so those checks poll.
 */
import PouchDB from 'pouchdb-browser'
import { expect, test, vi } from 'vitest'
import { openDatabaseForTest, openTestPouch } from '@/data/agent/openDatabaseForTest'

const id = 'usernotes-b1'

test('document ids are stored with the suffix of the database, but returned without it', async () => {
  const database = openDatabaseForTest()
  const document = { _id: id, type: 'a' }
  expect(await database.put(document)).toMatchObject({ ok: true, id })
  // `put` changes the id in the object it is given, so a caller that uses the object again sees
  // the stored id.
  expect(document._id).toBe(`${id}_ann`)
  expect(await database.get(id)).toMatchObject({ _id: id, type: 'a' })
  expect(await database.getByKeys([id, 'missing'])).toMatchObject([{ _id: id }])
  expect(await database.allDocs({ startkey: 'u' })).toMatchObject({ rows: [{ id, key: id }], total_rows: -1 })
  expect((await database.pouch.allDocs()).rows).toMatchObject([{ id: `${id}_ann` }])
})

test('an old document that was stored without a suffix can be loaded, changed and deleted', async () => {
  const database = openDatabaseForTest()
  // Stores the id as it is, whereas `put` would add the suffix.
  await database.bulkDocs([{ _id: id, type: 'old' }])
  const stored = await database.get(id)
  expect(stored).toMatchObject({ _id: id, type: 'old' })
  // The spread also copies `_rev`, without which PouchDB refuses to change an existing document.
  await database.put({ ...stored, type: 'new' })
  const changed = await database.get(id)
  expect(changed.type).toBe('new')
  await database.put({ ...changed, _deleted: true })
  // Neither form of the id may still lead to a document. A copy left under one of them would be
  // found here.
  await expect(database.get(id)).rejects.toMatchObject({ status: 404 })
})

test('an error contains the operation and the document id, but not the content of the document', async () => {
  const database = openDatabaseForTest()
  await database.put({ _id: id })
  // The document exists and no `_rev` is given, so this is a conflict.
  const failure = await database.put({ _id: id, type: 'secret' }).catch((error) => error)
  expect(failure).toMatchObject({ status: 409, name: 'conflict', fnName: 'put' })
  expect(JSON.stringify(failure)).not.toContain('secret')
})

test('allDocs splits a query with too many keys, and returns the rows in the order of the keys', async () => {
  const database = openDatabaseForTest({ maxKeys: 2 })
  // The keys are in descending order, so rows sorted by id would fail the test. With at most 2
  // keys per query, 5 keys need 3 queries: 2, 2 and 1.
  const keys = ['e', 'd', 'c', 'b', 'a']
  await database.bulkDocs(keys.map((key) => ({ _id: `${key}_ann` })))
  const query = vi.spyOn(database.pouch, 'allDocs')
  const { rows } = await database.allDocs({ keys })
  expect(rows.map((row) => row.id)).toEqual(keys)
  expect(query).toHaveBeenCalledTimes(3)
})

test('the database is opened again after the browser has closed it', async () => {
  // The spy still opens the databases, but records each request, whose `result` is the connection.
  // This is the way to reach the connection that PouchDB keeps to itself.
  const openRequests = vi.spyOn(indexedDB, 'open')
  const { name } = openTestPouch()
  const database = openDatabaseForTest({ open: () => new PouchDB(name) })
  await database.put({ _id: id })
  const connections: IDBDatabase[] = openRequests.mock.results.map(({ value }) => value.result)
  // Closes the connection without PouchDB knowing, so its next transaction fails.
  connections.find((connection) => connection.name.endsWith(name))?.close()
  // The three operations start without waiting for each other, so each has to survive the closed
  // connection. Opening the same name again finds the document that was saved before.
  const results = [database.get(id), database.byId(id), database.put({ _id: 'new' })]
  expect(await Promise.all(results)).toMatchObject([{ _id: id }, { _id: id }, { ok: true }])
})

test('nothing is saved if the database belongs to another owner when it is opened again', async () => {
  const closedPouch = openTestPouch()
  vi.spyOn(closedPouch, 'put').mockRejectedValue(
    Object.assign(new Error('closing'), { name: 'InvalidStateError' }),
  )
  const foreignPouch = openTestPouch()
  // The first call returns the closed database, and later calls return the one of the other owner.
  const open = vi.fn().mockReturnValueOnce(closedPouch).mockReturnValue(foreignPouch)
  const database = openDatabaseForTest({ open, checkOwner: () => Promise.reject(new Error('other owner')) })
  // The second attempt shows that the wrapper still refuses to write after the owner check has
  // failed once.
  for (const type of ['first', 'second'])
    await expect(database.put({ _id: id, type })).rejects.toThrow('other owner')
  expect((await foreignPouch.allDocs()).rows).toEqual([])
})

const openWithServer = (server = openTestPouch()) => {
  const options = { customDbName: 'public', suffix: '', addsSuffix: false }
  return {
    server,
    database: openDatabaseForTest({ ...options, server: { open: () => server, maxAge: 120000 } }),
  }
}

test('missing documents are loaded from the server and saved on the device', async () => {
  const { server, database } = openWithServer()
  await server.bulkDocs([{ _id: 'a', type: '1' }, { _id: 'a2' }])
  expect(await database.byId('a')).toMatchObject({ type: '1', last_update: expect.any(Number) })
  await expect.poll(() => database.getByKeys(['a'])).toHaveLength(1)
  // Only "a" has been loaded so far, so finding two documents means that the server was asked for
  // "a2".
  expect(await database.byPrefix('a', true)).toHaveLength(2)
  // A missing document gives null here, while `get` rejects with status 404.
  expect(await database.byId('missing')).toBeNull()
})

test('if the server cannot be reached, the documents on the device are returned', async () => {
  const { server, database } = openWithServer()
  await database.put({ _id: 'a' })
  vi.spyOn(server, 'allDocs').mockRejectedValue(Object.assign(new Error('down'), { status: 503 }))
  // "b" is on neither side that can be reached. It is left out, and the failure of the server is
  // not passed on.
  expect(await database.byIds(['a', 'b'])).toMatchObject([{ _id: 'a' }])
})

// `maxAge` is 120000 ms: at 110000 the copy is still fresh and the server is not asked, at 130000
// it is asked once. In both cases the caller first gets the old copy.
test.each([
  { age: 110000, isUpdated: false },
  { age: 130000, isUpdated: true },
])(
  'a document that was updated $age ms ago is returned immediately (updated again in the background: $isUpdated)',
  async ({ age, isUpdated }) => {
    const { server, database } = openWithServer()
    await server.put({ _id: 'a', type: 'new' })
    await database.put({ _id: 'a', type: 'old', last_update: Date.now() - age })
    const query = vi.spyOn(server, 'allDocs')
    expect(await database.byPrefix('a')).toMatchObject([{ type: 'old' }])
    expect(query).toHaveBeenCalledTimes(isUpdated ? 1 : 0)
    if (isUpdated) await expect.poll(() => database.get('a')).toMatchObject({ type: 'new' })
  },
)
