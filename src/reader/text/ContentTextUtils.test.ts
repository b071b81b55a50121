/*
 * Checks how the text of a paragraph is extracted, addressed by offsets, searched and cleaned. Two
 * kinds of offset run through the tests: a real offset is an index in the extracted text, while a
 * stable offset counts only the characters that are not white space. In "Hello world" the "w" has
 * the real offset 6 but the stable offset 5. Locators such as "1.5.10" hold stable offsets, so
 * they must be converted before the text can be sliced.
 */
import { describe, expect, test } from 'vitest'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { checkProperty, generatedParagraphs } from '@/reader/text/generatedCasesForTest'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'

const showParagraph = (markup: string): Element => showParagraphsForTest([markup]).children[0]!

test('extractContent converts line breaks, meta elements and markers for double spaces to white space', () => {
  const paragraph = showParagraph('Hello,<br>big<sup data-meta>1</sup>world<span class="dSpc"></span>🐙')
  const text = ContentTextUtils.extractContent(paragraph)
  expect(text).toBe('Hello,\nbig world 🐙')
  // The octopus takes two UTF-16 code units, so its word runs from 14 to 16 and the stable length
  // is 16.
  expect(ContentTextUtils.collectWordsStableOffsets(text)).toEqual([
    [0, 6],
    [6, 9],
    [9, 14],
    [14, 16],
  ])
  expect(ContentTextUtils.calculateContentStableLength(paragraph)).toBe(16)
})

describe('stable offsets', () => {
  // The stable offset 5 fits both the end of "Hello" (5) and the start of "world" (6), and
  // `preferWordEnd` decides between them. At 10 the text is over, so only a word end exists there,
  // and 11 lies beyond the text.
  test.each([
    [5, false, 6],
    [5, true, 5],
    [10, false, undefined],
    [10, true, 11],
    [11, true, undefined],
  ])(
    'recoverRealOffset converts the stable offset %i, with preferWordEnd %s, to %s',
    (stableOffset, preferWordEnd, realOffset) => {
      expect(ContentTextUtils.recoverRealOffset(stableOffset, 'Hello world', preferWordEnd)).toBe(realOffset)
    },
  )

  test('recoverRealOffsets converts stable offsets to real ones, and excludes white space at both ends', () => {
    // The last pair is left out of the result, because its end, 12, exceeds the stable length of
    // 10.
    const pairs: [number, number][] = [
      [0, 5],
      [6, 10],
      [9, 12],
    ]
    expect(ContentTextUtils.recoverRealOffsets(pairs, 'Hello world')).toEqual([
      [0, 5],
      [7, 11],
    ])
  })

  test('stable offsets stay the same when they are converted to real offsets and back', () => {
    checkProperty(generatedParagraphs, ([markup = '']) => {
      const text = ContentTextUtils.extractContent(showParagraph(markup))
      for (let stableOffset = 0; stableOffset <= ContentTextUtils.countStableLength(text); stableOffset++) {
        for (const preferWordEnd of [true, false]) {
          const realOffset = ContentTextUtils.recoverRealOffset(stableOffset, text, preferWordEnd)
          // Some offsets have no real counterpart, such as the end of the text when a word start
          // is wanted, so these are skipped.
          if (realOffset !== undefined)
            expect(ContentTextUtils.turnIntoStableOffset(realOffset, text)).toBe(stableOffset)
        }
      }
    })
  })

  test('the previous and next word boundary are found', () => {
    const paragraph = showParagraph('Hello world')
    // The functions are called without their object here, so they must not depend on `this`.
    const { getPreviousStableOffset, getNextStableOffset } = ContentTextUtils
    // The boundaries are 0, 5 and 10. The result lies strictly before the given offset, so 5 gives
    // 0, and an offset past the end gives the last boundary.
    expect([0, 5, 7, 99].map((offset) => getPreviousStableOffset(offset, paragraph))).toEqual([
      null,
      0,
      5,
      10,
    ])
    expect([0, 5, 10].map((offset) => getNextStableOffset(offset, paragraph))).toEqual([5, 10, null])
    expect(ContentTextUtils.findMatchingBoundaryOffset(2, 'Hello world')).toBe(5)
    // This is a real offset: the "w" has the index 6, where its stable offset would be 5.
    expect(ContentTextUtils.findNextWordOffset(2, 'Hello world')).toBe(6)
    expect(ContentTextUtils.findNextWordOffset(7, 'Hello world')).toBeNull()
  })
})

test.each([
  ['Hello world', 0, ['Hello', 'world']],
  ['Hello world', ContentTextUtils.INCLUDE_TRAILING_WHITESPACE, ['Hello ', 'world']],
  ['Hello world', ContentTextUtils.INCLUDE_PRECEDING_WHITESPACE, ['Hello', ' world']],
  ['he<b>llo</b> world', 0, ['he|llo', 'world']],
])(
  'convertIntoDomLocatorBlocks divides "%s" into words, with the white space flags %i: %j',
  (markup, flags, texts) => {
    // The last pair starts at the end of the text and still yields an entry, with empty text, so
    // the blocks stay aligned with the pairs.
    const blocks = ContentTextUtils.convertIntoDomLocatorBlocks(
      [
        [0, 5],
        [5, 10],
        [10, 12],
      ],
      showParagraph(markup),
      flags,
    )
    // A word can span several text nodes, and `start` and `end` count within each node. "he" and
    // "llo" are therefore two segments, shown as "he|llo".
    const segmentTexts = blocks.map((block) =>
      block.map(({ textNode, start, end }) => textNode.data.slice(start, end)).join('|'),
    )
    expect(segmentTexts).toEqual([...texts, ''])
  },
)

describe('the content of a range', () => {
  const parseRange = (text: string) => deserialize(text) as InTextRangeLocator

  // A range that ends at a word end takes the following space along, so 0 to 5 gives "Hello ". A
  // range over two paragraphs gives null, not a joined text.
  test.each([
    ['1.0.5', 'Hello '],
    ['1.5.10', 'world'],
    ['1.10.10', ''],
    ['1.0--2.1', null],
  ])('the text of the range %s is %j', (locator, text) => {
    showParagraphsForTest(['Hello world', 'more'])
    expect(ContentTextUtils.extractContentByRangeLocator(parseRange(locator))).toBe(text)
  })

  test('reading the markup of a range does not change the selected text', () => {
    const paragraph = showParagraph('One <b>two <i class="mark">three</i></b> four')
    getSelection()?.selectAllChildren(paragraph)
    // "One" takes 0 to 3, "two" 3 to 6, "three" 6 to 11 and "four" 11 to 15, so the range ends
    // after "fo". The element that matches `.mark` is unwrapped, but its text stays.
    const markup = ContentTextUtils.getParagraphHtmlByInTextRangeLocator(parseRange('1.3.13'), ['.mark'])
    expect(markup).toBe('<b>two three</b> fo')
    expect(String(getSelection())).toBe('One two three four')
  })
})

describe('searching a text', () => {
  test('locateSearchTermsInText finds whole words with their punctuation', () => {
    const text = 'cats, (cat) and cat.'
    const matches = ContentTextUtils.locateSearchTermsInText(['cat'], text)
    expect(matches.map(([start, end]) => text.slice(start, end))).toEqual(['(cat)', 'cat.'])
  })

  test('searchQuoteRealOffsets finds phrases, but not with another word in between', () => {
    const text = 'a big, dog and a big red dog, big big dog'
    // Punctuation between the words is allowed, but "red" breaks the second phrase. In "big big
    // dog" the match starts at the second "big".
    const matches = ContentTextUtils.searchQuoteRealOffsets(text, [['big'], ['dog']])
    expect(matches.map(([start, end]) => text.slice(start, end))).toEqual(['big, dog', 'big dog'])
    expect(ContentTextUtils.searchQuoteRealOffsets(text, [])).toEqual([])
  })

  test('normalizingOverLoops merges ranges that overlap or touch', () => {
    // The input need not be sorted. The ranges up to 3 and from 3 touch and are merged, while the
    // gap between 4 and 5 keeps the two results apart.
    const ranges: [number, number][] = [
      [5, 9],
      [0, 3],
      [3, 4],
      [8, 12],
    ]
    expect(ContentTextUtils.normalizingOverLoops(ranges)).toEqual([
      [0, 4],
      [5, 12],
    ])
  })
})

// The limit is inclusive: two words pass and three fail. Outer white space does not count as a
// word.
test.each([
  ['   test   ', 'en', true, ''],
  ['one two three', 'en', false, 'the text must consist of a number of words more than 0 and low then 2'],
  ['deux mots', 'fr', true, ''],
  ['كلمتان هنا', 'ar', true, ''],
  ['  ', 'en', false, 'text is empty text'],
  ['zwei Worte', 'de', false, 'lang is unsupported: de'],
])(
  'validateTtsText checks whether %j in the language "%s" can be read aloud: %s',
  (text, language, valid, message) => {
    const supportedLanguages = ['en', 'fr', 'ar']
    const result = ContentTextUtils.validateTtsText(text, language, { maxWordsNumber: 2, supportedLanguages })
    // An empty expected message matches any string, so the valid cases check only that the message
    // is a string.
    expect(result).toEqual({ valid, message: expect.stringContaining(message) })
  },
)

test('removeXMLInvalidChars removes characters that XML forbids or discourages', () => {
  // Lone halves of surrogate pairs are removed, but the complete pair of the octopus must survive.
  expect(ContentTextUtils.removeXMLInvalidChars('a\uDC00b\uD800\u0001🐙\u0085\u0084')).toBe(
    'ab🐙\u0085\u0084',
  )
  // The flag also removes discouraged characters, such as U+0084, but U+0085 is kept in both
  // modes.
  expect(ContentTextUtils.removeXMLInvalidChars('a\u0084\uFDD0\u{1FFFF}\u0085', true)).toBe('a\u0085')
})

test('replaceWithSmartQuotes replaces straight quotes with typographic ones', () => {
  expect(ContentTextUtils.replaceWithSmartQuotes(`"It's" 'so'`)).toBe('“It‘s” ’so‘')
})

test('extractContentByRegExp removes tags and repeated white space', () => {
  // The tag contains a line break, so the match must not stop at the end of a line.
  expect(ContentTextUtils.extractContentByRegExp('<p\nid="a">one<br>  two</p>')).toBe('one two')
})
