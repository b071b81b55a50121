import { expect, test } from 'vitest'
import { findTypedLink, withParameters } from '@/compilations/shortener/typedLinks'

const readerUrl = 'https://reader.test/read/'

test.each([
  ['see https://s.test/link/ab1/ and more', 'https://s.test/link/ab1/'],
  [`read ${readerUrl}fox/?a=1 now`, `${readerUrl}fox/?a=1`],
  ['https://other.test/x', 'https://other.test/x'],
  ['no link', 'no link'],
])('%j holds %s', (text, link) => {
  expect(findTypedLink(text, readerUrl)).toBe(link)
})

test('tags replace parameters of their name, and empty ones take them away', () => {
  expect(withParameters('https://a.test/x?utm_source=old&b=2', { utm_source: 'new', b: '' })).toBe(
    'https://a.test/x?utm_source=new',
  )
})
