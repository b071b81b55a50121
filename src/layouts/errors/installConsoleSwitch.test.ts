/*
 * Installs the switch on the real console and window, and observes it through a mocked log
 * function and a hand-made rejection event. Since both are global, each test has to undo what the
 * switch has changed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { installConsoleSwitch } from '@/layouts/errors/installConsoleSwitch'

const { log } = console

// The order matters: showConsoleLogs puts back the mocked log function and stores "true", so the
// real function and the empty setting must be restored after it.
afterEach(() => {
  window.showConsoleLogs?.()
  console.log = log
  localStorage.removeItem('showLogs')
})

test.each([
  [null, 'false', 0],
  ['yes', 'false', 0],
  ['true', 'true', 1],
])(
  'if the stored setting "showLogs" is %s, it becomes %s, and the console shows %i messages',
  (stored, saved, count) => {
    if (stored) localStorage.setItem('showLogs', stored)
    // The mock must be in place before the installation, which remembers the current console
    // methods as the originals.
    const originalLog = (console.log = vi.fn())

    installConsoleSwitch()
    console.log('x')

    expect(originalLog).toHaveBeenCalledTimes(count)
    expect(localStorage.getItem('showLogs')).toBe(saved)

    window.showConsoleLogs?.()
    console.log('x')
    expect(originalLog).toHaveBeenCalledTimes(count + 1)
    expect(localStorage.getItem('showLogs')).toBe('true')
  },
)

test('the browser reports unhandled rejections in the console only while messages are shown', () => {
  // dispatchEvent returns false if a listener has called preventDefault, which is how the switch
  // suppresses the browser's report.
  const isReported = (): boolean => {
    const promise = Promise.resolve()
    return window.dispatchEvent(
      new PromiseRejectionEvent('unhandledrejection', { promise, cancelable: true }),
    )
  }
  installConsoleSwitch()
  expect(isReported()).toBe(false)
  window.showConsoleLogs?.()
  expect(isReported()).toBe(true)
})
