import { expect, test } from 'vitest'
import { AgentTools } from '@/data/agent/AgentTools'

const { diff, apply, resolve, _getDocs } = AgentTools.diff

test.each([
  {
    name: 'changed and new fields',
    next: { a: 1, b: { c: 2, d: 3 } },
    old: { b: { c: 2, d: 1 } },
    patch: { a: 1, b: { d: 3 } },
  },
  { name: 'nothing for what was removed', next: {}, old: { a: 1 }, patch: {} },
  { name: 'nothing for a record that became null', next: { a: null }, old: { a: { b: 1 } }, patch: {} },
  { name: 'nothing for a reordered list', next: { a: ['x', 'y'] }, old: { a: ['y', 'x'] }, patch: {} },
  {
    name: 'lists of records that were read twice',
    next: { a: [{ b: 1 }] },
    old: { a: [{ b: 1 }] },
    patch: { a: [{ b: 1 }] },
  },
  { name: 'lists with a repeated element', next: { a: [1, 1] }, old: { a: [1, 1] }, patch: { a: [1, 1] } },
])('diff gives $name', ({ next, old, patch }) => {
  expect(diff(next, old)).toEqual(patch)
})

test('apply lays a patch over a copy, and the resolver decides about lists', () => {
  const base = { a: { list: ['x', 'y'], kept: 1 } }
  const patch = { a: { list: ['x', 'z'], absent: undefined } }
  expect(apply(patch, base)).toEqual({ a: { list: ['x', 'z'], kept: 1 } })
  expect(apply(patch, base, resolve.unique)).toEqual({ a: { list: ['z', 'x', 'y'], kept: 1 } })
  expect(() => apply(patch, base, resolve.error)).toThrow('Cannot resolve automatically: a.list')
  expect(base.a.list).toEqual(['x', 'y'])
})

test('a set lists numbers in ascending order, the others as they came', () => {
  expect(resolve.unique([2, 1], [1])).toEqual([1, 2])
  const set = new AgentTools.MySet<unknown>(['b', 0])
  set.add({ a: 1 }, { a: 2 })
  set.delete(0)
  expect(set.toArray()).toEqual([0, 'b', { a: 1 }])
})

test.each([
  ['123456789', -873187034],
  ['', 0],
])('crc32 of "%s" is %i', (text, sum) => {
  expect(AgentTools.crc32(text)).toBe(sum)
})

test.each([
  ['https://me:secret@host.test/db', 'https://me@host.test/db'],
  ['https://host.test/db', 'https://host.test/db'],
])('safeUrl of %s', (url, safe) => {
  expect(AgentTools.safeUrl(url)).toBe(safe)
})

test('values are read and set by path', () => {
  expect(AgentTools.setValue({}, 'a.b', 1)).toEqual({ a: { b: 1 } })
  expect(AgentTools.getValue({ a: { b: 0 } }, 'a.b.c')).toBe(0)
  const isActive = AgentTools.filterData({ 'user.active': true, name: '' })
  expect(isActive([{ user: { active: true } }, { user: {} }])).toHaveLength(1)
})

test('only a missing document gets the fallback', () => {
  const orEmpty = AgentTools.pouch.default(() => ({ values: [] }))
  expect(orEmpty(AgentTools.pouch.notFound('a'))).toBe(orEmpty(AgentTools.pouch.notFound('b')))
  expect(() => orEmpty(AgentTools.pouch.error(409, 'conflict'))).toThrow('unknown')
})

test('a document is looked for in every database', async () => {
  const empty = { get: () => Promise.reject(AgentTools.pouch.notFound()) }
  const full = { get: async () => ({ _id: 'a' }) }
  expect(await _getDocs('a', [empty, full])).toEqual([null, { _id: 'a' }])
  await expect(_getDocs('a', [empty])).rejects.toMatchObject({ status: 404, message: 'missing a' })
})

test('a guid has five groups of hexadecimal digits', () => {
  expect(AgentTools.guid()).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/)
})
