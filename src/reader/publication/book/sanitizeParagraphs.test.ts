import { expect, test } from 'vitest'
import { sanitizeParagraphs } from '@/reader/publication/book/sanitizeParagraphs'

/** Sanitizing this would take hours if the running time grew faster than the length of the text. */
const unclosedTags = '<span data-wi='.repeat(50_000)

test('markup errors in a paragraph do not affect the paragraphs that are sanitized with it', () => {
  const paragraphs = [
    '<b>loud',
    '</div>stray',
    '',
    '<img src="x" onerror="alert(1)">',
    '<p data-ww="">quiet</p>',
    unclosedTags,
  ]
  expect(sanitizeParagraphs(paragraphs)).toEqual([
    '<b>loud</b>',
    'stray',
    '',
    '<img src="x">',
    '<p data-ww="">quiet</p>',
    '',
  ])
})
