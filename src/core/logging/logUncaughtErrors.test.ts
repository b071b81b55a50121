import { expect, test, vi } from 'vitest'
import { logUncaughtErrors } from '@/core/logging/logUncaughtErrors'
import { MessageBuffer } from '@/core/logging/MessageBuffer'

test('errors that no code catches are logged once, and without the data of a rejected object', async () => {
  // Vitest writes them to the console.
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const push = vi.fn<(message: { text: string }) => void>()
  MessageBuffer.setImpl({ push, flush: vi.fn(), flushSync: vi.fn() })
  logUncaughtErrors()

  const fail = (): void => {
    throw new Error('broken')
  }
  setTimeout(fail)
  setTimeout(fail)
  // A notice of the browser, which contains no error.
  window.dispatchEvent(new ErrorEvent('error', { message: 'ResizeObserver loop' }))
  setTimeout(() => void Promise.reject({ email: 'ada@a.example' }))

  await expect
    .poll(() => push.mock.calls.map(([{ text }]) => text))
    .toEqual([
      expect.stringMatching(/Uncaught Error: broken\n/),
      expect.stringMatching(/Uncaught object with the fields email$/),
    ])
})
