import { expect, test } from 'vitest'
import { detectClientNode, type ClientEnvironment } from '@/platform/detectClientNode'

const ipadAsMac =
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
    'an iPad with the user agent of a Mac',
    { userAgent: ipadAsMac, touchPoints: 5 },
    { os: 'iOS', isIpad: true, isIosBrowser: true, platformType: 'Desktop', isSafariVersion15_4: true },
  ],
  ['a Mac', { userAgent: ipadAsMac }, { os: 'OSX', isIpad: false }],
  ['an iPad with its own user agent', { userAgent: oldIpad, touchPoints: 5 }, { os: 'iOS', isIpad: false }],
  [
    'a phone whose user agent names three systems',
    { userAgent: windowsPhone },
    { os: 'Android', platformType: 'Mobile', isEdge: true },
  ],
  [
    'the desktop shell',
    { userAgent: desktopShell },
    { os: 'OSX', isElectron: true, native: true, isDevice: false, runtimeEngine: 'Web' },
  ],
  [
    'the phone shell with the user agent of a desktop',
    { userAgent: desktopShell, phonePlatform: 'Android' },
    { os: 'Android', isDevice: true, isAndroid: true, isAndroidBrowser: false, iosVersion: 0 },
  ],
  [
    'the phone shell on iOS',
    { userAgent: iphone, phonePlatform: 'iOS' },
    { isIos15_4: true, iosVersion: 15, isIosBrowser: false, runtimeEngine: 'iOS' },
  ],
  ['an empty user agent', { userAgent: '' }, { os: '', platformType: '', isSafari: false }],
])('detectClientNode recognises %s', (_title, environment, expected) => {
  const desktop = { vendor: '', touchPoints: 0, screenWidth: 1, screenHeight: 1, devicePixelRatio: 1 }
  const detected = detectClientNode({ userAgent: '', isFramed: false, ...desktop, ...environment })
  expect(detected).toMatchObject(expected)
})
