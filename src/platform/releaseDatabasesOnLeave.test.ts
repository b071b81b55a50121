import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openDB, type IDBPDatabase } from 'idb'
import { releaseDatabasesOnLeave } from '@/platform/releaseDatabasesOnLeave'

const { transaction } = IDBDatabase.prototype
const { open } = IDBFactory.prototype
let database: IDBPDatabase

beforeEach(async () => {
  database = await openDB(crypto.randomUUID(), 1, {
    upgrade: (created) => void created.createObjectStore('notes'),
  })
})

afterEach(() => {
  IDBDatabase.prototype.transaction = transaction
  IDBFactory.prototype.open = open
  vi.restoreAllMocks()
})

const dispatch = (name: 'pagehide' | 'pageshow', persisted: boolean) =>
  window.dispatchEvent(new PageTransitionEvent(name, { persisted }))

test('in Safari, a page that is kept for "Back" blocks no database, and continues after the return', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.')
  const reloadPage = vi.fn()
  releaseDatabasesOnLeave(reloadPage)
  dispatch('pagehide', true)
  await expect(database.put('notes', 'late', 'one')).rejects.toThrow('The user has left the page')
  dispatch('pageshow', true)
  await database.put('notes', 'complete', 'one')
  expect(await database.get('notes', 'one')).toBe('complete')
  expect(reloadPage).not.toHaveBeenCalled()
})

test('in Safari, a page that was interrupted while it used a database is loaded again after "Back"', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.')
  const reloadPage = vi.fn()
  releaseDatabasesOnLeave(reloadPage)
  const interrupted = database.put('notes', 'half', 'one')
  dispatch('pagehide', true)
  await expect(interrupted).rejects.toThrow()
  dispatch('pageshow', true)
  expect(reloadPage).toHaveBeenCalledOnce()
})

test('in Safari, a database that a page was creating does not block the next page', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.')
  const reloadPage = vi.fn()
  releaseDatabasesOnLeave(reloadPage)
  const name = crypto.randomUUID()
  indexedDB.open(name, 1).onupgradeneeded = () => dispatch('pagehide', true)
  const nextPage = await openDB(name, 1, { upgrade: (created) => void created.createObjectStore('notes') })
  expect([...nextPage.objectStoreNames]).toEqual(['notes'])
  dispatch('pageshow', true)
  expect(reloadPage).toHaveBeenCalledOnce()
})

test.each([
  ['in Safari, a page that is closed', 'Apple Computer, Inc.', false],
  ['in another browser, a page that is kept for "Back"', 'Google Inc.', true],
])('%s completes its last change', async (_title, vendor, isKept) => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue(vendor)
  releaseDatabasesOnLeave()
  const lastChange = database.put('notes', 'last', 'one')
  dispatch('pagehide', isKept)
  await lastChange
  expect(await database.get('notes', 'one')).toBe('last')
})
