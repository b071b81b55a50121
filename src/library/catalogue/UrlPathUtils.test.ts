import { expect, test } from 'vitest'
import { UrlPathUtils } from '@/library/catalogue/UrlPathUtils'

const { getCategoryName, getGenreName, addTrailingSlash, parseAudioLink } = UrlPathUtils

test.each([
  [{ category: ' Short Stories ' }, false, 'short-stories'],
  [{ category: 'Short Stories', language: 'ru' }, false, 'short-stories_ru'],
  [{ category: 'new', bookCategory: 'Drama' }, true, 'drama'],
  [{ category: 'new', bookCategory: 'Drama' }, false, 'new'],
  [{ language: 'ar' }, false, 'unknown_ar'],
])('getCategoryName(%o, %s) returns "%s"', (publication, preferBookCategory, name) => {
  expect(getCategoryName(publication, preferBookCategory)).toBe(name)
})

test('getGenreName appends the language of an Arabic book', () => {
  expect(getGenreName({ language: 'ar' }, 'Science Fiction')).toBe('science-fiction_ar')
})

test.each([
  ['/author/ann?x=1#a', '/author/ann/?x=1#a'],
  ['/author/ann/', '/author/ann/'],
  ['https://reader.test/book?a=1.5', 'https://reader.test/book/?a=1.5'],
  ['https://reader.test/v1.2/book', 'https://reader.test/v1.2/book'],
  ['/files/cover.webp?x=1', '/files/cover.webp?x=1'],
])('addTrailingSlash("%s") returns "%s"', (url, expected) => {
  expect(addTrailingSlash(url)).toBe(expected)
})

test('parseAudioLink returns the publication id and file name from the URL of an audio file', () => {
  expect(parseAudioLink('https://files.test/files/b1/hash.m4a?x=1')).toEqual({
    publicationId: 'b1',
    fileHash: 'hash.m4a',
    audioExt: 'm4a',
  })
})
