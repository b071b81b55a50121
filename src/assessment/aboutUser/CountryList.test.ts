/*
 * Guards the country table against lost, repeated or misplaced rows: a set of the codes must be as
 * large as the list, and six sampled codes check the order.
 */
import { expect, test } from 'vitest'
import { CountryList } from '@/assessment/aboutUser/CountryList'

test('the list contains each country once, sorted by the English names', () => {
  const codes = CountryList.map(({ countryCode }) => countryCode)
  expect([codes.length, new Set(codes).size]).toEqual([250, 250])
  // The full name of Kosovo is "Republic of Kosovo".
  const index = codes.indexOf('XK')
  expect([codes[0], codes[1], ...codes.slice(index - 1, index + 2), codes.at(-1)]).toEqual([
    ...['AF', 'AX', 'QA', 'XK', 'RE', 'ZW'],
  ])
})
