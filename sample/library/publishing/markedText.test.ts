import { expect, test } from 'vitest'
import { wordMarkup } from './markedText'

test.each([
  ['*Toad*.', '<em><span data-wi="0">Toad</span></em><span data-wi="0">.</span>'],
  ['*a b* c', '<em><span data-wi="0">a</span> <span data-wi="1">b</span></em> <span data-wi="2">c</span>'],
  ['end[^1]. Then', '<span data-wi="0">end.</span>(1) <span data-wi="1">Then</span>'],
  [
    'a<b & [c]',
    '<span data-wi="0">a&lt;b</span> <span data-wi="1">&amp;</span> <span data-wi="2">[c]</span>',
  ],
])('the words of %s', (marked, markup) => {
  expect(wordMarkup(marked, (label) => `(${label})`)).toBe(markup)
})
