import { expect, test } from 'vitest'
import { parsers } from './parsers'
import { parseJson } from './parseJson'

const read = parsers.object({
  name: parsers.shortText,
  count: parsers.number,
  tags: parsers.list(parsers.text),
  marks: parsers.dictionary(parsers.primitive),
})

test.each([
  [
    { name: 'a', count: 0, tags: [], marks: {} },
    { name: 'a', count: 0, tags: [], marks: {} },
  ],
  [{ name: 'a', other: 1, adminRole: true }, { name: 'a' }],
  [{ name: 'a'.repeat(301), count: '1', tags: 'b', marks: [] }, {}],
  [
    { name: null, count: NaN, tags: ['b', 1, null, ['c']], marks: { d: false, e: {} } },
    { tags: ['b'], marks: { d: false } },
  ],
  [['a'], undefined],
  ['a', undefined],
])('of %j a record keeps its known fields in their known form', (sent, kept) => {
  expect(read(sent)).toEqual(kept)
})

test('a text that is nested without end is refused before anybody stores it', () => {
  const nest = (depth: number): string => '['.repeat(depth) + ']'.repeat(depth)
  expect(parseJson(nest(15))).toBeDefined()
  for (const depth of [25, 20_000]) expect(() => parseJson(nest(depth))).toThrow('nested too deeply')
  expect(parseJson('{')).toBeUndefined()
})
