import { expect, test } from 'vitest'
import { type Mark, updateParagraphMarks } from '@/materials/marks/updateParagraphMarks'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { showParagraphsForTest } from '@/reader/text/showParagraphsForTest'

const TEXT = 'The <b>quick brown</b> fox jumps'

const mark = (id: string, start: number, end: number, categoryClass = 'cat-1'): Mark => ({
  material: new AnnotationMaterial({ id, start: `1.${start}`, end: `1.${end}` }),
  categoryClass,
})

function show(): HTMLElement {
  showParagraphsForTest([TEXT])
  return document.getElementById('para_1') as HTMLElement
}

const wordsOf = (paragraph: Element, id: string): string =>
  [...paragraph.querySelectorAll('[data-annotation-id]')]
    .filter((span) => span.getAttribute('data-annotation-id') === id)
    .map((span) => span.textContent)
    .join('|')

test('of two overlapping marks one goes and the other stays whole', () => {
  const paragraph = show()
  const [one, other] = [mark('a', 3, 13), mark('b', 8, 16)]
  updateParagraphMarks(paragraph, [one, other])
  expect([wordsOf(paragraph, 'a'), wordsOf(paragraph, 'b')]).toEqual(['quick brown', 'brown| fox'])
  updateParagraphMarks(paragraph, [other])
  expect([wordsOf(paragraph, 'a'), wordsOf(paragraph, 'b')]).toEqual(['', 'brown| fox'])
  updateParagraphMarks(paragraph, [])
  expect(paragraph.innerHTML).toBe(TEXT)
})

test('nothing is drawn again that is right already, and a new long mark hides no short one', () => {
  const paragraph = show()
  const [short, apart] = [mark('short', 3, 8), mark('apart', 13, 16)]
  updateParagraphMarks(paragraph, [short, apart])
  const kept = paragraph.querySelector('.ann-apart')
  updateParagraphMarks(paragraph, [mark('long', 0, 13), short, apart])
  expect(paragraph.querySelector('.ann-apart')).toBe(kept)
  expect(paragraph.querySelector('.ann-long .ann-short')?.textContent).toBe('quick')
})

test('a mark without words is left out, and one with a strange id harms nobody', () => {
  const paragraph = show()
  const strange = 'x"] , * hidden'
  updateParagraphMarks(paragraph, [mark('gone', 90, 95), mark(strange, 0, 3)])
  expect([wordsOf(paragraph, 'gone'), wordsOf(paragraph, strange)]).toEqual(['', 'The'])
  updateParagraphMarks(paragraph, [])
  expect(paragraph.innerHTML).toBe(TEXT)
})
