/*
 * Checks that object parsers drop what does not fit instead of failing the whole request, and that
 * `parseJson` returns undefined for invalid JSON but throws for excessive nesting.
 */
import { expect, test } from 'vitest'
import { parseJson } from './parseJson'
import { parsers } from './parsers'

const parseNote = parsers.object({
  title: parsers.shortText,
  count: parsers.number,
  tags: parsers.list(parsers.text),
  flags: parsers.dictionary(parsers.primitive),
})

// The title of 301 characters is one above the limit of `shortText`. NaN cannot come from JSON, so
// these values go to the parser directly.
test.each([
  {
    title: 'valid fields',
    sent: { title: 'a', count: 0, tags: [], flags: {} },
    parsed: { title: 'a', count: 0, tags: [], flags: {} },
  },
  { title: 'unknown fields', sent: { title: 'a', other: 1, adminRole: true }, parsed: { title: 'a' } },
  {
    title: 'fields of the wrong type',
    sent: { title: 'a'.repeat(301), count: '1', tags: 'b', flags: [] },
    parsed: {},
  },
  {
    title: 'null, NaN and items of the wrong type',
    sent: { title: null, count: NaN, tags: ['b', 1, null, ['c']], flags: { d: false, e: {} } },
    parsed: { tags: ['b'], flags: { d: false } },
  },
  { title: 'an array', sent: ['a'], parsed: undefined },
  { title: 'a string', sent: 'a', parsed: undefined },
])('an object parser keeps only known fields with valid values: $title', ({ sent, parsed }) => {
  expect(parseNote(sent)).toEqual(parsed)
})

test('parsing JSON that is nested too deeply throws an error', () => {
  const createNestedList = (depth: number): string => '['.repeat(depth) + ']'.repeat(depth)
  expect(parseJson(createNestedList(15))).toBeDefined()
  // With a maximum depth of 20, 20 nested lists pass and 21 throw. The check stops there, so
  // 20,000 levels do not exhaust its call stack.
  for (const depth of [25, 20_000])
    expect(() => parseJson(createNestedList(depth))).toThrow('nested too deeply')
})

test('parsing invalid JSON returns undefined', () => {
  expect(parseJson('{')).toBeUndefined()
})
