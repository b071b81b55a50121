import { expect, test } from 'vitest'
import { buildReaderUrl, buildYrnUrl, estimatePageCount } from '@/editor/records/edit/bookLinks'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const book = createPublicationRecord({ id: 'b 1', type: 'Book', yrnId: 'y/1' }) as PublicationRecord
const collection = createPublicationRecord({ id: 'c', type: 'Collection', slug: 'few' }) as PublicationRecord

test('the links lead to the pages of a book or collection in the markup system and in the reader', () => {
  expect(buildYrnUrl('https://markup.example/app?a=1', book)).toBe(
    'https://markup.example/app/books/y/1/display?a=1',
  )
  expect(buildYrnUrl('https://markup.example', collection)).toBe('https://markup.example/collections/c')
  expect(buildYrnUrl('https://markup.example', book.with({ yrnId: '' }))).toBeFalsy()
  expect(buildReaderUrl('https://reader.example/', book)).toBe('https://reader.example/b%201')
  expect(buildReaderUrl('https://reader.example/', collection)).toBe('https://reader.example/collection/few')
})

test.each([
  [undefined, 1],
  [449, 1],
  [450, 2],
  [750, 3],
])('a book with %s words has %i pages', (wordCount, pageCount) =>
  expect(estimatePageCount(wordCount)).toBe(pageCount),
)
