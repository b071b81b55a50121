import { expect, test } from 'vitest'
import { parseDeepLink } from '@/start/links/parseDeepLink'

const hostPage = 'file:///android_asset/www/index.html'

test.each([
  ['lanternbook://library/?q=fox', '#/library/?q=fox'],
  ['lanternbook://the-tall-chair/', '#/the-tall-chair/'],
  ['lanternbook://?taskConfirmationHashCode=abc', '#/?taskConfirmationHashCode=abc'],
  [
    'lanternbook://library/?redirect=https://example.org/?a=b',
    '#/library/?redirect=https://example.org/?a=b',
  ],
])('%s opens %s', (link, route) => {
  expect(parseDeepLink(link, `${hostPage}?old=1#/about/?x=2`)).toBe(hostPage + route)
})

test('a link without route and parameters opens nothing', () => {
  expect(parseDeepLink('lanternbook://', hostPage)).toBeUndefined()
})
