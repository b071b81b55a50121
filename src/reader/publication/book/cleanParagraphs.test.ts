import { expect, test } from 'vitest'
import { cleanParagraphs } from '@/reader/publication/book/cleanParagraphs'

test('paragraphs that are cleaned together keep to themselves', () => {
  const broken = ['<b>loud', '</div>stray', '', '<img src="x" onerror="alert(1)">', '<p data-ww="">quiet</p>']
  expect(cleanParagraphs(broken)).toEqual([
    '<b>loud</b>',
    'stray',
    '',
    '<img src="x">',
    '<p data-ww="">quiet</p>',
  ])
})
