import { expect, test } from 'vitest'
import { parseBrowser } from '@/platform/parseBrowser'

const webKit = 'AppleWebKit/605.1.15 (KHTML, like Gecko)'

test.each([
  [`(Macintosh) ${webKit} Version/17.1 Safari/605.1.15`, 'Safari', '17.1'],
  [`(iPhone) ${webKit} Mobile/15E148`, 'Safari', undefined],
  [`(iPhone) ${webKit} CriOS/120.0.1 Mobile/15E148 Safari/604.1`, 'Chrome', '120.0.1'],
  [`(Windows) ${webKit} Chrome/120.0.0.0 Safari/537.36 Edg/120.0.2`, 'Microsoft Edge', '120.0.2'],
  ['(X11; Linux) Gecko/20100101 Firefox/121.0', 'Firefox', '121.0'],
  ['', undefined, undefined],
])('parseBrowser("%s") returns %s, version %s', (userAgent, name, version) => {
  expect(parseBrowser(userAgent)).toEqual(name ? { name, version } : {})
})
