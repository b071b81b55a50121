import { expect, test } from 'vitest'
import { AgentTools } from '@/data/agent/AgentTools'

const { diff, apply, resolve, _getDocs } = AgentTools.diff

test.each([
  [
    'contains changed and new fields',
    { a: 1, b: { c: 2, d: 3 } },
    { b: { c: 2, d: 1 } },
    { a: 1, b: { d: 3 } },
  ],
  ['lacks removed fields', {}, { a: 1 }, {}],
  ['lacks an object that became null', { a: null }, { a: { b: 1 } }, {}],
  ['lacks a reordered list', { a: ['x', 'y'] }, { a: ['y', 'x'] }, {}],
  [
    'contains lists of objects, even if these are equal',
    { a: [{ b: 1 }] },
    { a: [{ b: 1 }] },
    { a: [{ b: 1 }] },
  ],
  ['contains lists with a repeated element', { a: [1, 1] }, { a: [1, 1] }, { a: [1, 1] }],
])('`diff` returns the changes as a patch, which %s', (_title, next, previous, patch) => {
  expect(diff(next, previous)).toEqual(patch)
})

test('apply returns a patched copy of an object, in which the given resolver merges the lists', () => {
  const base = { a: { list: ['x', 'y'], kept: 1 } }
  const patch = { a: { list: ['x', 'z'], absent: undefined } }
  expect(apply(patch, base)).toEqual({ a: { list: ['x', 'z'], kept: 1 } })
  expect(apply(patch, base, resolve.unique)).toEqual({ a: { list: ['z', 'x', 'y'], kept: 1 } })
  expect(() => apply(patch, base, resolve.error)).toThrow('Cannot resolve automatically: a.list')
  expect(base.a.list).toEqual(['x', 'y'])
})

test('MySet returns numbers first, in ascending order, and compares its members as text', () => {
  expect(resolve.unique([2, 1], [1])).toEqual([1, 2])
  const set = new AgentTools.MySet<unknown>(['b', 0])
  set.add({ a: 1 }, { a: 2 })
  set.delete(0)
  expect(set.toArray()).toEqual([0, 'b', { a: 1 }])
})

test.each([
  ['123456789', -873187034],
  ['', 0],
])('the CRC-32 checksum of "%s" is %i', (text, checksum) => {
  expect(AgentTools.crc32(text)).toBe(checksum)
})

test.each([
  ['https://me:secret@host.test/db', 'https://me@host.test/db'],
  ['https://host.test/db', 'https://host.test/db'],
])('safeUrl removes the password from %s', (url, expected) => {
  expect(AgentTools.safeUrl(url)).toBe(expected)
})

test('values in nested objects are read, set and filtered by a path such as "user.active"', () => {
  expect(AgentTools.setValue({}, 'a.b', 1)).toEqual({ a: { b: 1 } })
  expect(AgentTools.getValue({ a: { b: 0 } }, 'a.b.c')).toBe(0)
  const isActive = AgentTools.filterData({ 'user.active': true, name: '' })
  expect(isActive([{ user: { active: true } }, { user: {} }])).toHaveLength(1)
})

test('a fallback is returned for a missing document, but other errors are thrown', () => {
  const orEmpty = AgentTools.pouch.default(() => ({ values: [] }))
  expect(orEmpty(AgentTools.pouch.notFound('a'))).toBe(orEmpty(AgentTools.pouch.notFound('b')))
  expect(() => orEmpty(AgentTools.pouch.error(409, 'conflict'))).toThrow('unknown')
})

test('_getDocs returns the document from each database, and rejects if none has it', async () => {
  const empty = { get: () => Promise.reject(AgentTools.pouch.notFound()) }
  const full = { get: async () => ({ _id: 'a' }) }
  expect(await _getDocs('a', [empty, full])).toEqual([null, { _id: 'a' }])
  await expect(_getDocs('a', [empty])).rejects.toMatchObject({ status: 404, message: 'missing a' })
})

test('a guid has five groups of hexadecimal digits', () => {
  expect(AgentTools.guid()).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/)
})
