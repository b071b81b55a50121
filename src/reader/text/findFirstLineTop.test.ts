import { afterEach, expect, test } from 'vitest'
import { findFirstLineTop } from '@/reader/text/findFirstLineTop'

afterEach(() => {
  document.body.innerHTML = ''
})

test.each([
  ['in the text', '1.2.3', 'first'],
  ['after the last word of the paragraph', '1.6.7', 'last'],
])('a position %s is on its line', (_title, locator, line) => {
  document.body.innerHTML = '<p id="para_1"><span id="first">One</span><br><span id="last">Two</span></p>'
  const { top } = document.getElementById(line)!.getBoundingClientRect()
  expect(findFirstLineTop(locator, document)).toBe(top)
})
