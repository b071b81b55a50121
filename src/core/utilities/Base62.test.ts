import { expect, test } from 'vitest'
import { Base62 } from '@/core/utilities/Base62'

test.each([
  [0, '0'],
  [61, 'Z'],
  [62, '10'],
  [-3844, '-100'],
])('toBase62(%i) returns "%s", and fromBase62 converts it back', (value, text) => {
  expect(Base62.toBase62(value)).toBe(text)
  expect(Base62.fromBase62(text)).toBe(value)
})

test('fromBase62 returns 0 for an empty text and NaN for an invalid one', () => {
  expect(Base62.fromBase62('')).toBe(0)
  expect(Base62.fromBase62('a-b')).toBeNaN()
})

test.each([
  ['', ''],
  ['a', '1z'],
  ['abc', 'p46'],
  ['polygenelubricants', '2lkCB2'],
])('the slug of an author with the name %j is %j', (name, slug) => {
  expect(Base62.stringToBase62(name)).toBe(slug)
})
