import { expect, test } from 'vitest'
import { type Mark, updateParagraphMarks } from '@/materials/marks/updateParagraphMarks'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'

const TEXT = 'The <b>quick brown</b> fox jumps'

/** The offsets count characters without spaces. */
const createMark = (id: string, start: number, end: number): Mark => ({
  material: new AnnotationMaterial({ id, start: `1.${start}`, end: `1.${end}` }),
  categoryClass: 'cat-1',
})

function showParagraph(): HTMLElement {
  showParagraphsForTest([TEXT])
  return document.getElementById('para_1') as HTMLElement
}

const getMarkedText = (paragraph: Element, id: string): string =>
  [...paragraph.querySelectorAll('[data-annotation-id]')]
    .filter((span) => span.getAttribute('data-annotation-id') === id)
    .map((span) => span.textContent)
    .join('|')

test('removing one of two overlapping marks leaves the other one complete', () => {
  const paragraph = showParagraph()
  const [one, other] = [createMark('a', 3, 13), createMark('b', 8, 16)]
  updateParagraphMarks(paragraph, [one, other])
  expect([getMarkedText(paragraph, 'a'), getMarkedText(paragraph, 'b')]).toEqual([
    'quick brown',
    'brown| fox',
  ])
  updateParagraphMarks(paragraph, [other])
  expect([getMarkedText(paragraph, 'a'), getMarkedText(paragraph, 'b')]).toEqual(['', 'brown| fox'])
  updateParagraphMarks(paragraph, [])
  expect(paragraph.innerHTML).toBe(TEXT)
})

test('adding a long mark keeps a shorter one visible, and does not render a mark at other words again', () => {
  const paragraph = showParagraph()
  const [short, distant] = [createMark('short', 3, 8), createMark('distant', 13, 16)]
  updateParagraphMarks(paragraph, [short, distant])
  const distantElement = paragraph.querySelector('.ann-distant')
  updateParagraphMarks(paragraph, [createMark('long', 0, 13), short, distant])
  expect(paragraph.querySelector('.ann-long .ann-short')?.textContent).toBe('quick')
  expect(paragraph.querySelector('.ann-distant')).toBe(distantElement)
})

test('if the text of one mark is not in the paragraph, the other marks are still added', () => {
  const paragraph = showParagraph()
  updateParagraphMarks(paragraph, [createMark('missing', 90, 95), createMark('other', 0, 3)])
  expect([getMarkedText(paragraph, 'missing'), getMarkedText(paragraph, 'other')]).toEqual(['', 'The'])
})

test('a mark whose id contains spaces and CSS characters can be added and removed', () => {
  const paragraph = showParagraph()
  const id = 'x"] , * hidden'
  updateParagraphMarks(paragraph, [createMark(id, 0, 3)])
  expect(getMarkedText(paragraph, id)).toBe('The')
  updateParagraphMarks(paragraph, [])
  expect(paragraph.innerHTML).toBe(TEXT)
})

test('a mark that ends in a later paragraph covers the end of the first one and the start of the last one', () => {
  const container = showParagraphsForTest([TEXT, 'over', TEXT])
  const material = new AnnotationMaterial({ id: 'a', start: '1.13', end: '3.3' })
  updateParagraphMarks(container.firstElementChild!, [{ material, categoryClass: 'cat-1' }])
  expect(getMarkedText(container, 'a')).toBe('fox jumps|over|The')
})
