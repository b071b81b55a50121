import { expect, test } from 'vitest'
import { buildViewportContent, getZoomFactor } from '@/layouts/zoom'

const desktop = {
  screenWidth: 1920,
  userAgentInfo: '',
  isDevice: false,
  isAndroidBrowser: false,
  isIosBrowser: false,
  isElectron: false,
}

test.each([
  [
    'a desktop browser',
    desktop,
    'width=device-width, initial-scale=1.0, viewport-fit=cover, minimum-scale=1, maximum-scale=5, user-scalable=yes, minimal-ui',
  ],
  [
    'the phone application',
    { ...desktop, isDevice: true },
    'width=100%, initial-scale=1.0, viewport-fit=cover, minimum-scale=1, maximum-scale=1, user-scalable=no, minimal-ui',
  ],
])(
  'the user can enlarge the page in a desktop browser, but not in the phone application: %s',
  (_title, client, content) => {
    expect(buildViewportContent(getZoomFactor('normal', client), client)).toBe(content)
  },
)

test.each([
  [480, '', 1.1],
  [600, 'Lenovo TB-X304', 1.3],
  [600, '', 1.5],
])(
  'on a screen of %i px with the user agent "%s", the zoom level "large" has the factor %d',
  (screenWidth, userAgentInfo, factor) => {
    expect(getZoomFactor('large', { screenWidth, userAgentInfo })).toBe(factor)
  },
)
