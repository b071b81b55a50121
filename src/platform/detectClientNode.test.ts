import { expect, test } from 'vitest'
import { detectClientNode, type ClientEnvironment } from '@/platform/detectClientNode'

const ipadAsDesktop =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/15.4 Safari/605.1.15'
const iphone =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 15_4 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148'
const oldIpad =
  'Mozilla/5.0 (iPad; CPU OS 9_3 like Mac OS X) AppleWebKit/601.1.46 (KHTML, like Gecko) Version/9.0 Mobile/13E Safari/601.1'
const windowsPhone =
  'Mozilla/5.0 (Windows Phone 10.0; Android 6.0.1; Microsoft; Lumia 950) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/52.0 Mobile Safari/537.36 Edge/15.15063'
const desktopShell =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Electron/28.0 Safari/537.36'

test.each<[string, Partial<ClientEnvironment>, Partial<ReturnType<typeof detectClientNode>>]>([
  [
    'a tablet that presents itself as a desktop',
    { userAgent: ipadAsDesktop, touchPoints: 5 },
    { os: 'iOS', isIpad: true, isIosBrowser: true, platformType: 'Desktop', isSafariVersion15_4: true },
  ],
  ['a desktop with the same user agent', { userAgent: ipadAsDesktop }, { os: 'OSX', isIpad: false }],
  ['a tablet that names itself', { userAgent: oldIpad, touchPoints: 5 }, { os: 'iOS', isIpad: false }],
  [
    'a phone that names three systems',
    { userAgent: windowsPhone },
    { os: 'Android', platformType: 'Mobile', isEdge: true },
  ],
  [
    'the desktop shell',
    { userAgent: desktopShell },
    { os: 'OSX', isElectron: true, native: true, isDevice: false, runtimeEngine: 'Web' },
  ],
  [
    'the phone shell, whatever the user agent says',
    { userAgent: desktopShell, phonePlatform: 'Android' },
    { os: 'Android', isDevice: true, isAndroid: true, isAndroidBrowser: false, iosVersion: 0 },
  ],
  [
    'the phone shell on iOS',
    { userAgent: iphone, phonePlatform: 'iOS' },
    { isIos15_4: true, iosVersion: 15, isIosBrowser: false, runtimeEngine: 'iOS' },
  ],
  ['an empty user agent', { userAgent: '' }, { os: '', platformType: '', isSafari: false }],
])('%s', (_, surroundings, facts) => {
  const desktop = { vendor: '', touchPoints: 0, screenWidth: 1, screenHeight: 1, devicePixelRatio: 1 }
  expect(detectClientNode({ userAgent: '', isFramed: false, ...desktop, ...surroundings })).toMatchObject(
    facts,
  )
})
