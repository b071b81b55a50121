import { expect, test } from 'vitest'
import { extractLink, setQueryParameters } from '@/compilations/shortener/links'

const readerUrl = 'https://reader.test/read/'

test.each([
  ['see https://s.test/link/ab1/ and more', 'https://s.test/link/ab1/'],
  [`read ${readerUrl}fox/?a=1 now`, `${readerUrl}fox/?a=1`],
  ['https://other.test/x', 'https://other.test/x'],
  ['no link', 'no link'],
])('for the text %j, extractLink returns "%s"', (text, link) => {
  expect(extractLink(text, readerUrl)).toBe(link)
})

test('setting query parameters replaces those with the same name, and an empty value removes them', () => {
  expect(setQueryParameters('https://a.test/x?utm_source=old&b=2', { utm_source: 'new', b: '' })).toBe(
    'https://a.test/x?utm_source=new',
  )
})
