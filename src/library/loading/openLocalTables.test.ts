import { afterEach, expect, test, vi } from 'vitest'
import { openLocalTables } from '@/library/loading/openLocalTables'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const mockIndexedDbSupport = (indexDB: boolean): void => {
  const detections = { indexDB, filesystem: false, hasTouchEvents: false }
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue(detections)
}
const open = (name: string, suffix?: string) =>
  openLocalTables({ name, suffix, version: 1, schema: { books: 'id' } })

afterEach(() => vi.restoreAllMocks())

test.each([
  ['123456789', undefined, 'pemu-873187034'],
  ['123456789', 'remoteCache', 'pemu-873187034remoteCache'],
  ['u1', undefined, 'pemu1112514422'],
])('the tables for "%s" with the suffix "%s" are in the database "%s"', async (name, suffix, expected) => {
  mockIndexedDbSupport(true)
  await open(name, suffix)
  expect((await indexedDB.databases()).map((database) => database.name)).toContain(expected)
})

test('a database that the browser has closed is opened again', async () => {
  mockIndexedDbSupport(true)
  const tables = await open('closed')
  const transaction = vi.spyOn(IDBDatabase.prototype, 'transaction')
  await tables.savePublication('books', { id: 'a' })
  for (const database of transaction.mock.contexts) (database as IDBDatabase).close()
  await tables.savePublication('books', { id: 'b' })
  expect(await tables.getTableData('books')).toEqual([{ id: 'a' }, { id: 'b' }])
})

test.each([
  ['IndexedDB', true],
  ['memory', false],
])('table rows in %s can be saved, replaced, read and deleted', async (_title, indexDB) => {
  mockIndexedDbSupport(indexDB)
  const tables = await open('reader')
  const list = Object.assign([{ name: 'set' }], { id: 'list' })
  await tables.savePublications('books', [{ id: 'a', name: 'old' }, { id: 'b' }, { id: 'c' }, list])
  await tables.savePublication('books', { id: 'a', name: 'new' })
  expect(await tables.getById('a', 'books')).toEqual({ id: 'a', name: 'new' })
  expect([...((await tables.getById<object[]>('list', 'books')) ?? [])]).toEqual([{ name: 'set' }])
  await tables.removeById('books', 'list')
  await tables.removeTable('books', ['a', 'b'])
  expect(await tables.getTableData('books')).toEqual([{ id: 'a', name: 'new' }, { id: 'b' }])
  await tables.removeTable('books')
  expect(await tables.getTableData('books')).toEqual([])
  expect(await tables.getTableData('_info')).toEqual([{ _id: 'serverUrl', value: 'reader' }])
})
