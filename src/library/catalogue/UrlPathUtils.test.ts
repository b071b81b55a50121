import { expect, test } from 'vitest'
import { UrlPathUtils } from '@/library/catalogue/UrlPathUtils'

const { getCategoryName, getGenreName, addTrailingSlash, parseAudioLink } = UrlPathUtils

test.each([
  [{ category: ' Short Stories ' }, false, 'short-stories'],
  [{ category: 'Short Stories', language: 'ru' }, false, 'short-stories_ru'],
  [{ category: 'new', bookCategory: 'Drama' }, true, 'drama'],
  [{ category: 'new', bookCategory: 'Drama' }, false, 'new'],
  [{ language: 'ar' }, false, 'unknown_ar'],
])('the category of %o in an address', (publication, preferBookCategory, name) => {
  expect(getCategoryName(publication, preferBookCategory)).toBe(name)
})

test('the genre of an Arabic book in an address', () => {
  expect(getGenreName({ language: 'ar' }, 'Science Fiction')).toBe('science-fiction_ar')
})

test.each([
  ['/author/ann?x=1#a', '/author/ann/?x=1#a'],
  ['/author/ann/', '/author/ann/'],
  ['https://reader.test/book?a=1.5', 'https://reader.test/book/?a=1.5'],
  ['https://reader.test/v1.2/book', 'https://reader.test/v1.2/book'],
  ['/files/cover.webp?x=1', '/files/cover.webp?x=1'],
])('%s with a slash at its end', (address, expected) => {
  expect(addTrailingSlash(address)).toBe(expected)
})

test('the address of a sound file names its publication', () => {
  expect(parseAudioLink('https://files.test/files/b1/hash.m4a?x=1')).toEqual({
    publicationId: 'b1',
    fileHash: 'hash.m4a',
    audioExt: 'm4a',
  })
})
