import { describe, expect, test } from 'vitest'
import arabicBook from '../../../sample/library/shajara-bayna-baytayn/text.md?raw'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { PointLocatorUtils } from '@/reader/text/PointLocatorUtils'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'
import { createSegmentFinder } from '@/reader/text/textSegments'

const findPosition = (x: number, y: number, root: Element, forceLayoutUsage = false) =>
  PointLocatorUtils.findLogicalPositionByPoint(x, y, [...root.children], root, { forceLayoutUsage })

const serialize = (locator: PublicationLocator) => locator.serialize()

describe.each([320, 900])('in a text that is %i px wide', (width) => {
  test.each([
    ['an Arabic book', arabicBook.split('\n\n').slice(1, 12), 'rtl'],
    [
      'words with emphasis inside',
      ['One <b>he</b>llo and a<i>n</i> em<b>pha</b><i>sis</i> more. '.repeat(8)],
      'ltr',
    ],
  ])(
    'findLogicalPositionByPoint finds each word by the point in its middle, in %s',
    (_title, paragraphs, direction) => {
      const root = showParagraphsForTest(
        paragraphs,
        `width: ${width}px; direction: ${direction}; font: 18px/1.6 serif`,
      )
      for (const isWrapped of [false, true]) {
        if (isWrapped) [...root.children].forEach(ContentDecorator.wrapWords)
        for (const paragraph of root.children) {
          const words = collectWordsStableOffsets(extractContent(paragraph))
          const wrongPositions = words.map(createSegmentFinder(paragraph)).flatMap((segments, index) => {
            const range = document.createRange()
            range.setStart(segments[0]!.textNode, segments[0]!.start)
            range.setEnd(segments.at(-1)!.textNode, segments.at(-1)!.end)
            paragraph.scrollIntoView()
            const { left, top, width, height } = range.getBoundingClientRect()
            return [false, true]
              .map((forceLayout) => findPosition(left + width / 2, top + height / 2, root, forceLayout))
              .filter(({ element, stableCharOffset }) => {
                return element !== paragraph || String(stableCharOffset) !== String(words[index])
              })
          })
          expect(wrongPositions).toEqual([])
        }
      }
    },
  )
})

describe('points next to the words', () => {
  const showParagraphs = (count = 2) =>
    showParagraphsForTest(
      Array(count).fill('Hello world'),
      'font: 20px monospace; width: 400px; margin-top: 50px',
    )

  test('a point at the end of a word finds this word, and a point next to it the next word, or the start or end of a paragraph', () => {
    const root = showParagraphs()
    const [first, second] = [...root.children].map((paragraph) => paragraph.getBoundingClientRect())
    const middleY = first!.top + first!.height / 2
    const spaceX = first!.left + 5.5 * 12
    const endOfFirstWord = first!.left + 4.8 * 12
    expect(findPosition(endOfFirstWord, middleY, root).stableCharOffset).toEqual([0, 5])
    expect(findPosition(spaceX, middleY, root, true).stableCharOffset).toEqual([5, 10])
    expect(findPosition(390, middleY, root, true)).toEqual({ element: root.children[0], stableCharOffset: 0 })
    expect(findPosition(390, second!.top + 5, root, true)).toEqual({
      element: root.children[1],
      stableCharOffset: 10,
    })
    expect(findPosition(20, first!.top - 10, root)).toEqual({ element: null, stableCharOffset: 0 })
    expect(findPosition(20, second!.top - 5, root)).toEqual({
      element: root.children[1],
      stableCharOffset: 0,
    })
    expect(findPosition(20, second!.bottom + 50, root)).toEqual({
      element: root.children[1],
      stableCharOffset: 10,
    })
  })

  test('the binary and the linear search for a paragraph find the same position', () => {
    const root = showParagraphs(12)
    const paragraphs = [...root.children]
    for (const y of paragraphs.flatMap((item) => [
      item.getBoundingClientRect().top + 3,
      item.getBoundingClientRect().top - 3,
    ])) {
      const [binary, linear] = [false, true].map((forceLinearElementSearch) =>
        PointLocatorUtils.findLogicalPositionByPoint(20, y, paragraphs, root, { forceLinearElementSearch }),
      )
      expect(binary).toEqual(linear)
    }
  })

  test('text positions are converted to locators', () => {
    const root = showParagraphs()
    const position = { element: root.children[0]!, stableCharOffset: [5, 10] as [number, number] }
    expect(serialize(PointLocatorUtils.convertPositionToRangeLocator(position, []))).toBe('1.5.10')
    expect(serialize(PointLocatorUtils.convertPositionToScalarLocator(position, true))).toBe('1.5')
    expect(serialize(PointLocatorUtils.convertPositionToScalarLocator(position))).toBe('1.10')
    const start = { element: null, stableCharOffset: 0 }
    expect(serialize(PointLocatorUtils.convertPositionToScalarLocator(start))).toBe('')
  })
})

test('calcLocatorRectangle returns the rectangle of the word at a position', () => {
  const root = showParagraphsForTest(['Hello world', 'Hello world'])
  ;[...root.children].forEach(ContentDecorator.wrapWords)
  const rectangle = PointLocatorUtils.calcLocatorRectangle(new InTextLocator(2, 7), root)
  const { left, top, width, height } = rectangle!
  expect(findPosition(left + width / 2, top + height / 2, root)).toEqual({
    element: root.children[1],
    stableCharOffset: [5, 10],
  })
  expect(PointLocatorUtils.calcLocatorRectangle(new InTextLocator(2, 5), root, true)!.right).toBeLessThan(
    left,
  )
  expect(PointLocatorUtils.calcLocatorRectangle(new InTextLocator(2, 10), root)).toBeNull()
  expect(PointLocatorUtils.calcLocatorRectangle(new InTextLocator(9, 0), root)).toBeNull()
})

test.each([
  ['2.0', '1.10', '2.5'],
  ['2.7', '2.5', '2.10'],
  ['1.0', '', '1.5'],
  ['1.10', '1.5', '2.0'],
])('the word boundaries before and after %s are %j and %s', (text, previous, next) => {
  const root = showParagraphsForTest(['Hello world', 'Hello world'])
  const locator = deserialize(text) as InTextLocator
  expect(serialize(PointLocatorUtils.getPreviousLocator(locator, root))).toBe(previous)
  expect(serialize(PointLocatorUtils.getNextLocator(locator, root))).toBe(next)
  expect(ContentDomUtils.getElementByLocator(locator)).not.toBeNull()
})
