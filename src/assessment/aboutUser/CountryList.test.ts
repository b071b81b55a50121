import { expect, test } from 'vitest'
import { CountryList } from '@/assessment/aboutUser/CountryList'

test('every country is there once, in the order of the English names', () => {
  const codes = CountryList.map(({ countryCode }) => countryCode)
  expect([codes.length, new Set(codes).size]).toEqual([250, 250])
  const place = codes.indexOf('XK')
  expect([codes[0], codes[1], ...codes.slice(place - 1, place + 2), codes.at(-1)]).toEqual([
    ...['AF', 'AX', 'QA', 'XK', 'RE', 'ZW'],
  ])
})
