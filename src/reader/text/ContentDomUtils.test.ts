import { beforeEach, describe, expect, test } from 'vitest'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'

const serialize = (text: string) => deserialize(text) as InTextRangeLocator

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

const idOf = (element: Element | null | undefined) => element?.id ?? null

test('paragraphs are found by id, locator and block', () => {
  expect(idOf(ContentDomUtils.getParagraphById('2'))).toBe('para_2')
  expect(() => ContentDomUtils.getParagraphById('para_2')).toThrow('Attempt to use prefixed id para_2')
  expect(ContentDomUtils.getElementByLocator(deserialize(''))?.className).toBe('book-info-box')
  expect(() => ContentDomUtils.getElementByLocator(deserialize('-'))).toThrow(
    'Cannot fetch element by non-paragraph locator: [-]',
  )
  expect(ContentDomUtils.getElementByLocator({ blockId: 'b', logicalCharOffset: 1 })).toBeNull()
  expect(ContentDomUtils.getParaIdByBlockId('a"]b')).toBe('para_2')
  expect(() => ContentDomUtils.getParaIdByBlockId('"],*')).toThrow('Paragraph with blockId "],* not found')
})

test('paragraphs follow each other', () => {
  const [title, one, three, next] = [...document.querySelectorAll('[id]')] as [
    Element,
    Element,
    Element,
    Element,
  ]
  expect(idOf(ContentDomUtils.getNextParagraph(title))).toBe('para_2')
  expect(idOf(ContentDomUtils.getPreviousParagraph(title))).toBeNull()
  expect(idOf(ContentDomUtils.getNextParagraph(document.body))).toBe('para_1')
  expect(ContentDomUtils.getParagraphElementsInRange(title, next).map(idOf)).toEqual([
    'para_2',
    'para_3',
    'para_4',
  ])
  expect(() => ContentDomUtils.getParagraphElementsInRange(three, one)).toThrow(
    'Failed to collect paragraphs in range: startParagraph [para_3], endParagraph [para_2]',
  )
  expect(ContentDomUtils.getParagraphIdsInRange(serialize('2.0--4.1'))).toEqual([
    'para_2',
    'para_3',
    'para_4',
  ])
})

test('the chapter is that of the last opening before', () => {
  expect(
    ['', '1', '3', '4.0'].map((text) => ContentDomUtils.getChapterIdByLocator(deserialize(text))),
  ).toEqual([null, 'c1', 'c1', 'c2'])
})

test('word spans and locators lead to each other', () => {
  const word = document.querySelector('[data-wi="2"]')!
  expect(ContentDomUtils.getLocatorByWordElement(word)).toBe('3.9.14')
  expect(ContentDomUtils.getWordDomWrapper(serialize('3.9.14'))).toBe(word)
  expect(ContentDomUtils.getWordDomWrapper(serialize('3.14.14'))).toBe(word)
  expect(ContentDomUtils.getWordDomWrapper(serialize('3.7.9'))).toBeUndefined()
})

test.each([
  ['para_7', '7.0.1', 'para_7'],
  ['7.0.5', '7.0.5', 'para_7'],
  ['7', '7', ''],
])('%s as locator is %s, as paragraph %j', (text, locator, paragraph) => {
  expect(ContentDomUtils.prefixedParaIdToLocator(text)).toBe(locator)
  expect(ContentDomUtils.locatorToParaId(text)).toBe(paragraph)
})

describe('the point of an event', () => {
  const point = { clientX: 3, clientY: 4 }
  test.each([
    ['a mouse', point],
    ['a gesture', { originalEvent: { pointers: [point] } }],
    ['a touch that ends', { targetTouches: [], changedTouches: [point] }],
  ])('of %s', (_name, fields) => {
    expect(ContentDomUtils.getCoordinatesFromEvent(fields)).toEqual(point)
  })
})
