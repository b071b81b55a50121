import { expect, test } from 'vitest'
import { toWordMarkup } from './markedText'

test.each([
  ['*Toad*.', '<em><span data-wi="0">Toad</span></em><span data-wi="0">.</span>'],
  ['*a b* c', '<em><span data-wi="0">a</span> <span data-wi="1">b</span></em> <span data-wi="2">c</span>'],
  ['end[^1]. Then', '<span data-wi="0">end.</span>(1) <span data-wi="1">Then</span>'],
  [
    'a<b & [c]',
    '<span data-wi="0">a&lt;b</span> <span data-wi="1">&amp;</span> <span data-wi="2">[c]</span>',
  ],
])('the marked text "%s" is converted to HTML with numbered words', (marked, markup) => {
  expect(toWordMarkup(marked, (label) => `(${label})`)).toBe(markup)
})
