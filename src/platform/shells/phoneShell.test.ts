import { afterEach, expect, test, vi } from 'vitest'
import { phoneShell } from '@/platform/shells/phoneShell'

const shareThrough = vi.fn(async () => undefined)
const openShareSheet = vi.fn(async () => undefined)

afterEach(() => {
  delete window.phoneBridge
  vi.clearAllMocks()
})

test.each([
  ['an application that is there', async () => true, shareThrough, ['viber', 'a', 'b']],
  ['one that is not', async () => false, openShareSheet, ['a', 'b']],
  ['one of which nobody knows', () => Promise.reject(new Error('no answer')), openShareSheet, ['a', 'b']],
])('a message goes to %s', async (_case, canShareThrough, taken, values) => {
  const bridge = { platform: 'Android', attachTouchShim: vi.fn(), hideSplashScreen: vi.fn() }
  window.phoneBridge = { ...bridge, canShareThrough, shareThrough, openShareSheet }
  await phoneShell.share('viber', 'a', 'b')
  expect(taken).toHaveBeenCalledExactlyOnceWith(...values)
  expect(shareThrough.mock.calls.length + openShareSheet.mock.calls.length).toBe(1)
})
