import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { toWordMarkup } from '../../../sample/library/publishing/markedText'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { checkProperty, generatedParagraphs } from '@/reader/text/generatedCasesForTest'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'
import { collectWordsStableOffsets, countStableLength } from '@/reader/text/stableOffsets'

const parseRange = (text: string) => deserialize(text) as InTextRangeLocator

/** Returns the text with brackets around each decorated part. Adjacent decorations are one part. */
function bracketDecoratedText(root: Element): string {
  const copy = root.cloneNode(true) as Element
  copy.querySelectorAll('.mark').forEach((span) => span.replaceWith(`[${span.textContent}]`))
  return copy.textContent.replaceAll('][', '')
}

test('wrapWords puts a span around each word, and changes nothing when it is called again', () => {
  const paragraph = showParagraphsForTest(['he<b>llo</b><span class="dSpc"></span>you']).children[0]!
  ContentDecorator.wrapWords(paragraph)
  const wrapped =
    '<span data-wi="0">he</span><b><span data-wi="0">llo</span></b>&nbsp;&nbsp;<span data-wi="1">you</span>'
  expect(paragraph.innerHTML).toBe(wrapped)
  ContentDecorator.wrapWords(paragraph)
  expect(paragraph.innerHTML).toBe(wrapped)
})

describe('updateDecoration', () => {
  test.each([
    [null, '1.0.5', '[Hello] big world'],
    ['1.0.5', '1.0.13', '[Hello big world]'],
    ['1.5.13', '1.0.5', '[Hello] big world'],
    ['1.0.13', '1.5.8', 'Hello [big] world'],
    ['1.5.5', '1.0.13', '[Hello big world]'],
  ])('updateDecoration moves a decoration from %s to %s', (from, to, text) => {
    const root = showParagraphsForTest(['Hello big world'])
    if (from) ContentDecorator.updateDecoration(null, parseRange(from), root, 'mark')
    ContentDecorator.updateDecoration(from ? parseRange(from) : null, parseRange(to), root, 'mark')
    expect(bracketDecoratedText(root)).toBe(text)
  })

  test('updateDecoration keeps the spans of text that stays decorated', () => {
    const root = showParagraphsForTest(['Hello world'])
    ContentDecorator.updateDecoration(null, parseRange('1.0.5'), root, 'mark')
    const hello = root.querySelector('.mark')
    ContentDecorator.updateDecoration(parseRange('1.0.5'), parseRange('1.0.10'), root, 'mark')
    expect([...root.querySelectorAll('.mark')].map((span) => span.textContent)).toEqual([
      'Hello',
      ' ',
      'world',
    ])
    expect(root.querySelector('.mark')).toBe(hello)
  })
})

describe('in generated paragraphs', () => {
  const getTexts = (root: Element) => [...root.children].map(extractContent)
  const showWrapped = (paragraphs: string[]) => {
    const root = showParagraphsForTest(paragraphs)
    ;[...root.children].forEach(ContentDecorator.wrapWords)
    return root
  }

  test('the program that publishes books creates the same word spans as wrapWords', () => {
    const word = fc.constantFrom('a', 'he*llo*', '*Hi*,', '*كتاب', '*', '🐙', '<b>&amp;')
    const gap = fc.constantFrom(' ', '  ', '\u00A0', '\n  ', '', '[^1]', ' [^1] ', '[^1][^2] ')
    const text = fc.array(fc.tuple(word, gap), { minLength: 1, maxLength: 8 }).map((parts) => parts.flat())
    checkProperty(text, (parts) => {
      const marked = parts.join('')
      const isClosed = marked.split('*').length % 2 === 1
      const markup = toWordMarkup(isClosed ? marked : `${marked}*`, () => '<a data-meta=""></a>')
      const paragraph = showParagraphsForTest([markup]).children[0]!
      const published = paragraph.innerHTML
      paragraph.innerHTML = published.replace(/<span data-wi="\d+">([^<]*)<\/span>/g, '$1')
      ContentDecorator.wrapWords(paragraph)
      expect(paragraph.innerHTML).toBe(published)
    })
  })

  test('decorations do not change the offsets of words, and removing them restores the markup', () => {
    const marks = fc.array(fc.tuple(fc.nat(30), fc.nat(30)), { minLength: 1, maxLength: 4 })
    checkProperty(fc.tuple(generatedParagraphs, marks), ([paragraphs, pairs]) => {
      const root = showParagraphsForTest(paragraphs)
      const offsets = getTexts(root).map(collectWordsStableOffsets)
      ;[...root.children].forEach(ContentDecorator.wrapWords)
      const wrapped = root.innerHTML
      for (const [a, b] of pairs) {
        for (const paragraph of root.children) {
          const pair: [number, number] = [Math.min(a, b), Math.max(a, b)]
          ContentDecorator.decorateStableOffsets([pair], paragraph, 'one mark', { id: 7 })
        }
      }
      expect(getTexts(root).map(collectWordsStableOffsets)).toEqual(offsets)
      ContentDecorator.undecorateByClass('one mark', root)
      expect(root.innerHTML).toBe(wrapped)
      expect(getTexts(root).map(collectWordsStableOffsets)).toEqual(offsets)
    })
  })

  test('a decoration that was moved several times covers the same text as a new one', () => {
    const moves = fc.array(fc.tuple(fc.nat(), fc.nat()), { minLength: 6, maxLength: 6 })
    checkProperty(fc.tuple(generatedParagraphs, moves), ([paragraphs, randomPairs]) => {
      const root = showWrapped(paragraphs)
      const wordBoundaries = getTexts(root).flatMap((text, index) =>
        [0, ...collectWordsStableOffsets(text).map(([, end]) => end)].map(
          (offset) => new InTextLocator(index + 1, offset),
        ),
      )
      const ranges = randomPairs.map((numbers) => {
        const [start = 0, end = 0] = numbers
          .map((number) => number % wordBoundaries.length)
          .sort((a, b) => a - b)
        return new InTextRangeLocator(wordBoundaries[start]!, wordBoundaries[end]!)
      })
      let previousRange: InTextRangeLocator | null = null
      for (const nextRange of ranges) {
        ContentDecorator.updateDecoration(previousRange, nextRange, root, 'mark')
        const movedText = bracketDecoratedText(root)
        previousRange = nextRange
        const expectedRoot = showWrapped(paragraphs)
        ContentDecorator.updateDecoration(null, nextRange, expectedRoot, 'mark')
        expect(movedText).toBe(bracketDecoratedText(expectedRoot))
        document.body.replaceChildren(root)
      }
    })
  })
})

test('decorateAndAlign puts a span around the character at the locator, and removes it after the callback', () => {
  const root = showParagraphsForTest(['Hello world'])
  const calls: string[] = []
  ContentDecorator.decorateAndAlign(new InTextLocator(1, 6), root, 'target', (marker, target) =>
    calls.push(marker.textContent, target),
  )
  expect(calls).toEqual(['o', 'target'])
  expect(root.textContent).toBe('Hello world')
  expect(root.querySelector('span')).toBeNull()
  expect(countStableLength(root.textContent)).toBe(10)
})
