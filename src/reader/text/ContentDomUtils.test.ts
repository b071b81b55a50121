/*
 * Checks the lookups of paragraphs, chapters and words against a small page with a book header,
 * two chapter titles and two text paragraphs. The page is rebuilt before each test, so elements
 * must be queried inside the test that uses them. Elements with a paragraph id make up the
 * document order, but only those with `data-before` count as text.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

/**
 * The cast is not checked at run time, so the text must be a range, such as "3.9.14" or
 * "2.0--4.1".
 */
const parseRange = (text: string) => deserialize(text) as InTextRangeLocator

beforeEach(() => {
  document.body.innerHTML = `
    <div class="nota-wrapper">
      <div class="book-info-box"></div>
      <h2 id="para_1" class="header" data-chapter="c1"><span class="block-num" data-id="I"></span>Title</h2>
      <p id="para_2" data-before="1" data-yrnid='a"]b'>One</p>
      <p id="para_3" data-before="2" data-ww><span data-wi="0">Hello,</span> <span data-wi="1">big</span> <span data-wi="2">world</span></p>
      <h2 id="para_4" data-chapter="c2">Next</h2>
    </div>`
})

const getId = (element: Element | null | undefined) => element?.id ?? null

test('paragraphs are found by their id, locator or block id', () => {
  expect(getId(ContentDomUtils.getParagraphById('2'))).toBe('para_2')
  expect(() => ContentDomUtils.getParagraphById('para_2')).toThrow('Attempt to use prefixed id para_2')
  expect(ContentDomUtils.getElementByLocator(deserialize(''))?.className).toBe('book-info-box')
  expect(() => ContentDomUtils.getElementByLocator(deserialize('-'))).toThrow(
    'Cannot fetch element by non-paragraph locator: [-]',
  )
  expect(ContentDomUtils.getElementByLocator({ blockId: 'b', logicalCharOffset: 1 })).toBeNull()
  expect(ContentDomUtils.getParaIdByBlockId('a"]b')).toBe('para_2')
  // Ids are compared as plain values. Pasted into a selector, this one could close the attribute
  // and add `*`, which matches any element.
  expect(() => ContentDomUtils.getParaIdByBlockId('"],*')).toThrow('Paragraph with blockId "],* not found')
})

test('the next and previous paragraph, and the paragraphs of a range, are found in document order', () => {
  const [chapterTitle, firstParagraph, secondParagraph, nextChapter] = [
    ...document.querySelectorAll('[id]'),
  ] as [Element, Element, Element, Element]
  expect(getId(ContentDomUtils.getNextParagraph(chapterTitle))).toBe('para_2')
  expect(getId(ContentDomUtils.getPreviousParagraph(chapterTitle))).toBeNull()
  // The body has no paragraph id, so its index is -1 and the next index, 0, is the first
  // paragraph.
  expect(getId(ContentDomUtils.getNextParagraph(document.body))).toBe('para_1')
  // The start is dropped because a title has no `data-before`, while the end is kept although it
  // has none either.
  expect(ContentDomUtils.getParagraphElementsInRange(chapterTitle, nextChapter).map(getId)).toEqual([
    'para_2',
    'para_3',
    'para_4',
  ])
  expect(() => ContentDomUtils.getParagraphElementsInRange(secondParagraph, firstParagraph)).toThrow(
    'Failed to collect paragraphs in range: startParagraph [para_3], endParagraph [para_2]',
  )
  // These ids are counted from the numbers 2 to 4, without a look at the page.
  expect(ContentDomUtils.getParagraphIdsInRange(parseRange('2.0--4.1'))).toEqual([
    'para_2',
    'para_3',
    'para_4',
  ])
})

test('getChapterIdByLocator returns the last chapter that begins at or before the paragraph', () => {
  // For "3", the search goes back from para_3 over para_2 to the title para_1, which carries "c1".
  expect(
    ['', '1', '3', '4.0'].map((text) => ContentDomUtils.getChapterIdByLocator(deserialize(text))),
  ).toEqual([null, 'c1', 'c1', 'c2'])
})

test('the span of a word is converted to its locator, and the other way round', () => {
  const word = document.querySelector('[data-wi="2"]')!
  // Offsets skip white space: "Hello," takes 0 to 6, "big" 6 to 9 and "world" 9 to 14.
  expect(ContentDomUtils.getLocatorByWordElement(word)).toBe('3.9.14')
  expect(ContentDomUtils.getWordDomWrapper(parseRange('3.9.14'))).toBe(word)
  expect(ContentDomUtils.getWordDomWrapper(parseRange('3.14.14'))).toBe(word)
  expect(ContentDomUtils.getWordDomWrapper(parseRange('3.7.9'))).toBeUndefined()
})

test.each([
  ['para_7', '7.0.1', 'para_7'],
  ['7.0.5', '7.0.5', 'para_7'],
  ['7', '7', ''],
])('%s is converted to the locator %s and to the paragraph id %j', (text, locator, paragraph) => {
  expect(ContentDomUtils.prefixedParaIdToLocator(text)).toBe(locator)
  expect(ContentDomUtils.locatorToParaId(text)).toBe(paragraph)
})

describe('getCoordinatesFromEvent', () => {
  const point = { clientX: 3, clientY: 4 }
  // At touchend the finger has left the screen, so `targetTouches` is empty and the point must
  // come from `changedTouches`.
  test.each([
    ['a mouse event', point],
    ['an event of a gesture library', { originalEvent: { pointers: [point] } }],
    ['a touchend event', { targetTouches: [], changedTouches: [point] }],
  ])('getCoordinatesFromEvent returns the point of %s', (_title, fields) => {
    expect(ContentDomUtils.getCoordinatesFromEvent(fields)).toEqual(point)
  })
})
