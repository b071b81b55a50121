import { expect, test } from 'vitest'
import { sanitizeParagraphs } from '@/reader/publication/book/sanitizeParagraphs'

/** Would take hours if the time grew faster than the text. */
const unclosed = '<span data-wi='.repeat(50_000)

test('paragraphs that are cleaned together keep to themselves', () => {
  const broken = [
    '<b>loud',
    '</div>stray',
    '',
    '<img src="x" onerror="alert(1)">',
    '<p data-ww="">quiet</p>',
    unclosed,
  ]
  expect(sanitizeParagraphs(broken)).toEqual([
    '<b>loud</b>',
    'stray',
    '',
    '<img src="x">',
    '<p data-ww="">quiet</p>',
    '',
  ])
})
