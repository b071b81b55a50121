import type { BrowserContext } from 'playwright-core'
import { afterEach, expect } from 'vitest'

/** Messages about a failed request, from the browser or from the application. */
const REQUEST_FAILED =
  /^Failed to load resource:|^WebSocket connection to|net::ERR_|Network Error|Failed to fetch|Unable to preload CSS/

/** The application logs this error if the page closes while it reads a file from the device. */
const READING_INTERRUPTED = /Unknown FS Error\. Error in fn getFile /

/**
 * Runs in the page before its own scripts. The application hides console messages and uncaught errors from the user;
 * this function writes them to the console in spite of that.
 */
function showErrors(): void {
  // The blank page before the first navigation has no local storage, and does not run the application.
  if (!location.protocol.startsWith('http')) return
  const writeError = console.error.bind(console)
  const reportUncaught = (error: unknown): void =>
    writeError('Uncaught', error instanceof Error ? error.stack : error)
  Object.defineProperties(console, {
    // The empty setter prevents the application from replacing `console.error`.
    error: { configurable: true, get: () => writeError, set: () => undefined },
    // The logger assigns an array to this property, and adds each message to it.
    savedLogs: {
      configurable: true,
      set(logs: { type: string; value: string }[]) {
        logs.push = (...added) => {
          for (const { type, value } of added) if (/ERROR|FATAL/.test(type)) writeError(value)
          return Array.prototype.push.apply(logs, added)
        }
      },
    },
  })
  // An event without an error is only a notice, such as "ResizeObserver loop completed with undelivered notifications".
  window.addEventListener('error', ({ error }) => {
    if (error) reportUncaught(error)
  })
  window.addEventListener('unhandledrejection', ({ reason }) => reportUncaught(reason))
}

export interface ErrorWatcher {
  watch(context: BrowserContext): Promise<void>
  /** Until the test ends, errors that contain one of these texts are ignored. */
  expectErrors(...texts: string[]): void
}

/** A test fails if a watched page logs an error, or throws one that the application does not catch. */
export function watchErrors(): ErrorWatcher {
  let errors: string[] = []
  let expectedTexts: string[] = []

  afterEach(() => {
    const unexpected = errors.filter((error) => !expectedTexts.some((text) => error.includes(text)))
    errors = []
    expectedTexts = []
    expect(unexpected, 'errors of the application').toEqual([])
  })

  return {
    async watch(context) {
      let wasOffline = false
      const setOffline = context.setOffline.bind(context)
      context.setOffline = (isOffline) => {
        wasOffline = true
        return setOffline(isOffline)
      }
      context.on('console', (message) => {
        const text = message.text()
        if (message.type() !== 'error' || REQUEST_FAILED.test(text) || READING_INTERRUPTED.test(text)) return
        // The application may log errors when the network is missing, but it must catch them.
        if (!wasOffline || text.startsWith('Uncaught')) errors.push(text)
      })
      await context.addInitScript(showErrors)
    },
    expectErrors: (...texts) => void expectedTexts.push(...texts),
  }
}
