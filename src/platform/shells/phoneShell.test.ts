import { afterEach, expect, test, vi } from 'vitest'
import { phoneShell } from '@/platform/shells/phoneShell'

const shareThrough = vi.fn(async () => undefined)
const openShareSheet = vi.fn(async () => undefined)

afterEach(() => {
  delete window.phoneBridge
  vi.clearAllMocks()
})

test.each([
  ['is installed', 'opens it with the text', async () => true, shareThrough, ['viber', 'a', 'b']],
  ['is missing', 'lets the user choose another one', async () => false, openShareSheet, ['a', 'b']],
  [
    'cannot be checked',
    'lets the user choose another one',
    () => Promise.reject(new Error('no response')),
    openShareSheet,
    ['a', 'b'],
  ],
])(
  'if the chosen messenger %s, sharing a text %s',
  async (_state, _result, canShareThrough, expectedFunction, values) => {
    const bridge = { platform: 'Android', attachTouchShim: vi.fn(), hideSplashScreen: vi.fn() }
    window.phoneBridge = { ...bridge, canShareThrough, shareThrough, openShareSheet }
    await phoneShell.share('viber', 'a', 'b')
    expect(expectedFunction).toHaveBeenCalledExactlyOnceWith(...values)
    expect(shareThrough.mock.calls.length + openShareSheet.mock.calls.length).toBe(1)
  },
)
