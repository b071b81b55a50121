import { expect, test } from 'vitest'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { deserialize } from '@/reader/text/LocatorModel'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

test('getWordDomWrapper creates one element around a range, and returns the same element on the next call', () => {
  const paragraph = showParagraphsForTest(['One he<b>llo</b> world']).children[0]!
  ContentDecorator.wrapWords(paragraph)
  const element = WordElementUtils.getWordDomWrapper(deserialize('1.3.13'))!
  expect(element.textContent).toBe('hello world')
  expect(WordElementUtils.getWordDomWrapper(deserialize('1.3.13'))).toBe(element)
  expect(WordElementUtils.getSerializedLocatorFromWordElement(element)).toBe('1.3.13')
  expect(paragraph.textContent).toBe('One hello world')
  expect(WordElementUtils.getWordDomWrapper(deserialize(''))).toBeNull()
  expect(WordElementUtils.getWordDomWrapper(deserialize('9.0.1'))).toBeNull()
})

test('findWordDomWrapperByPosition returns an element around the word at a point', () => {
  const paragraph = showParagraphsForTest(['Hello world']).children[0]!
  ContentDecorator.wrapWords(paragraph)
  const { left, top } = paragraph.querySelector('[data-wi="1"]')!.getBoundingClientRect()
  expect(WordElementUtils.findWordDomWrapperByPosition(left + 5, top + 5)?.className).toBe(
    'word-element-1-5-10',
  )
  expect(WordElementUtils.findWordDomWrapperByPosition(left, top + 500)).toBeNull()
})

test.each([
  ['Kél Varn', 'The Road of Kel Varn', 'en', true],
  ['Kel Varn', 'The Road of Kel Varn', 'de', false],
  ['...', 'The Road', 'en', false],
  [undefined, 'The Road', 'en', false],
])(
  'the author "%s" is found in the title "%s" of a book in the language "%s": %s',
  (author, title, language, expected) => {
    expect(WordElementUtils.isAuthorInTitle(author, title, language)).toBe(expected)
  },
)
