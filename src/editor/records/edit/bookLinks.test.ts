import { expect, test } from 'vitest'
import { countPages, markupLink, readerLink } from '@/editor/records/edit/bookLinks'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const book = createPublicationRecord({ id: 'b 1', type: 'Book', yrnId: 'y/1' }) as PublicationRecord
const collection = createPublicationRecord({ id: 'c', type: 'Collection', slug: 'few' }) as PublicationRecord

test('the links of books and collections lie below the addresses of their systems', () => {
  expect(markupLink('https://markup.example/app?a=1', book)).toBe(
    'https://markup.example/app/books/y/1/display?a=1',
  )
  expect(markupLink('https://markup.example', collection)).toBe('https://markup.example/collections/c')
  expect(markupLink('https://markup.example', book.with({ yrnId: '' }))).toBeFalsy()
  expect(readerLink('https://reader.example/', book)).toBe('https://reader.example/b%201')
  expect(readerLink('https://reader.example/', collection)).toBe('https://reader.example/collection/few')
})

test.each([
  [undefined, 1],
  [449, 1],
  [450, 2],
  [750, 3],
])('%s words fill %i pages', (words, pages) => expect(countPages(words)).toBe(pages))
