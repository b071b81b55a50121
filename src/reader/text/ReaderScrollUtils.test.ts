import { expect, test, vi } from 'vitest'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'

test('undecorateSearchResults removes the highlights of words, phrases and a selected passage', () => {
  const paragraph = showParagraphsForTest(['A big, dog and a <i class="other">c</i>at']).children[0]!
  const plainMarkup = paragraph.innerHTML
  ReaderScrollUtils.highlightStems(['cat'], paragraph)
  ReaderScrollUtils.highlightQuotes([[['big'], ['dog']], [['dog']], [['no']]], paragraph)
  ReaderScrollUtils.highlightSelection(
    { start: { logicalCharOffset: 0 }, end: { logicalCharOffset: 1 } },
    paragraph,
  )
  const getMarkedTexts = (name: string) =>
    [...paragraph.querySelectorAll(`.${name}`)].map((span) => span.textContent)
  expect(getMarkedTexts('search-req')).toEqual(['big, dog', 'c', 'at'])
  expect(getMarkedTexts('search-sentence')).toEqual(['A'])
  ReaderScrollUtils.undecorateSearchResults(paragraph)
  expect(paragraph.innerHTML).toBe(plainMarkup)
})

test('debHighlight highlights only the words of the last call, after a delay', () => {
  vi.useFakeTimers()
  const records = [{ paragraph: 'one <b>two</b>', paragraphHighlight: '' }]
  ReaderScrollUtils.debHighlight(records, [['one']], [])
  ReaderScrollUtils.debHighlight(records, [['two']], [])
  vi.advanceTimersByTime(100)
  vi.useRealTimers()
  expect(records[0]!.paragraphHighlight).toBe('one <b><span class="search-req">two</span></b>')
})
