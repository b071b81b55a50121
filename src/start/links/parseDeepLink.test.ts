import { expect, test } from 'vitest'
import { parseDeepLink } from '@/start/links/parseDeepLink'

const indexHtml = 'file:///android_asset/www/index.html'

test.each([
  ['lanternbook://library/?q=fox', '#/library/?q=fox'],
  ['lanternbook://the-tall-chair/', '#/the-tall-chair/'],
  ['lanternbook://?taskConfirmationHashCode=abc', '#/?taskConfirmationHashCode=abc'],
  [
    'lanternbook://library/?redirect=https://example.org/?a=b',
    '#/library/?redirect=https://example.org/?a=b',
  ],
])('the deep link %s is converted to %s', (link, route) => {
  expect(parseDeepLink(link, `${indexHtml}?old=1#/about/?x=2`)).toBe(indexHtml + route)
})

test('parseDeepLink returns undefined for a deep link without a page and parameters', () => {
  expect(parseDeepLink('lanternbook://', indexHtml)).toBeUndefined()
})
