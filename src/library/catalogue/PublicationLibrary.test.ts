import { expect, test } from 'vitest'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'

const book = (id: string, fields: RawPublication = {}): RawPublication => ({
  id,
  type: 'Book',
  slug: `${id}-slug`,
  language: 'en',
  audio: true,
  ...fields,
})

const collection = (version: string, items: RawPublication[]): RawPublication =>
  book('c', { type: 'Collection', version, items })

const createLibrary = (...en: RawPublication[]): PublicationLibrary =>
  new PublicationLibrary().addRecords({ en }, 'Book', 'fs')

const listIds = (library: PublicationLibrary): string[] => [...library].map(({ id }) => id)

test('entries of a later source add missing books and update the access status of existing ones', () => {
  const library = createLibrary(book('b1', { name: 'Mine' }))
  const entries = [book('b1', { name: 'Theirs', accessStatus: 'Hidden' }), book('b2'), book('b2')]
  library.addRecords({ en: [...entries, { id: 'x', type: 'LibrarySet' }] }, 'Book', 'remote')
  expect(listIds(library).sort()).toEqual(['b1', 'b2'])
  expect(library.getById('b1')).toMatchObject({ name: 'Mine', accessStatus: 'Hidden' })
})

test('a compilation from a later source replaces the existing one, but keeps its download status', () => {
  const compilation = book('c', { type: 'Compilation' })
  const library = new PublicationLibrary()
    .addRecords({ en: [{ ...compilation, isContentDownloaded: true }] }, 'Compilation', 'fs')
    .addRecords({ en: [{ ...compilation, title: 'New' }] }, 'Compilation', 'remote')
  expect(library.getById('c')).toMatchObject({ title: 'New', isContentDownloaded: true })
})

test('a collection is updated if a later source has another version, and listed in "updatedPublications"', () => {
  const minute = 60_000
  const library = createLibrary(collection('1', [book('b1', { assetsSource: 'fs', readingTime: minute })]))
  expect(
    library.addRecords({ en: [collection('1', [book('b2')])] }, 'Book', 'remote').updatedPublications,
  ).toEqual([])
  const newer: PublicationsData = { en: [collection('2', [book('b2', { readingTime: minute })])] }
  expect(library.addRecords(newer, 'Book', 'remote').updatedPublications).toMatchObject([
    { id: 'c', readingTime: 2 * minute, items: [{ id: 'b2' }, { id: 'b1' }] },
  ])
  expect(library.getBySlug('b2-slug')).toMatchObject({ id: 'b2', collection: 'c' })
})

test('records are found by id and slug, and "constructor" or "toString" finds nothing', () => {
  const library = createLibrary(book('b1'), collection('1', [book('b2')]))
  expect(library.getById('b2')).toMatchObject({ id: 'b2', collection: 'c' })
  expect(library.getBySlug('c-slug')?.id).toBe('c')
  expect(library.getBySlug('constructor')).toBeNull()
  expect(library.getById('toString')).toBeNull()
})

test('changing a book in a collection changes neither the other books nor the catalogue that was copied', () => {
  const library = createLibrary(collection('1', [book('b1'), book('b2')]))
  const changed = library.copy()
  changed.replacePublication('b1', book('b1', { name: 'New' }))
  expect(changed.getById('c')).toMatchObject({ items: [{ name: 'New', collection: 'c' }, { id: 'b2' }] })
  changed.removePublication('b1')
  expect(changed.getById('b1')).toBeNull()
  expect(changed.getById('b2')?.id).toBe('b2')
  expect(library.getById('b1')?.name).toBeUndefined()
})

test('"sortRecords" sorts an added record, which is then also found by its slug', () => {
  const library = createLibrary(book('b1', { weight: 2 }))
  library.addPublication(book('b2', { weight: 1 }))
  expect([library.getById('b2')?.id, library.getBySlug('b2-slug')]).toEqual(['b2', null])
  library.sortRecords()
  expect(listIds(library)).toEqual(['b2', 'b1'])
  expect(library.getBySlug('b2-slug')?.id).toBe('b2')
})

test('"resetToDefault" removes all records except the given books and the collections that contain them', () => {
  const library = createLibrary(book('b1'), book('b2'), collection('1', [book('b3'), book('b4')]))
  library.resetToDefault(['b3', 'b4', 'b2', 'unknown'])
  expect(listIds(library)).toEqual(['c', 'b2'])
  expect(library.getById('b3')?.id).toBe('b3')
  expect(library.getById('b1')).toBeNull()
})
