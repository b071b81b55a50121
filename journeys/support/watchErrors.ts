import type { BrowserContext } from 'playwright-core'
import { afterEach, expect } from 'vitest'

/** Lines about a request that failed, those of the browser and what the application says of the same. */
const REQUEST_FAILED =
  /^Failed to load resource:|^WebSocket connection to|net::ERR_|Network Error|Failed to fetch|Unable to preload CSS/

/** A page that is left ends what it was just reading from the device. */
const READING_ENDED = /Unknown FS Error\. Error in fn getFile /

/** Runs in the page. The application keeps its console quiet and uncaught errors to itself; here all of them are told. */
function showErrors(): void {
  // Before its first page a window has no storage, and nothing of the application.
  if (!location.protocol.startsWith('http')) return
  const write = console.error.bind(console)
  const report = (error: unknown): void => write('Uncaught', error instanceof Error ? error.stack : error)
  Object.defineProperties(console, {
    error: { configurable: true, get: () => write, set: () => undefined },
    savedLogs: {
      configurable: true,
      set(logs: { type: string; value: string }[]) {
        logs.push = (...added) => {
          for (const { type, value } of added) if (/ERROR|FATAL/.test(type)) write(value)
          return Array.prototype.push.apply(logs, added)
        }
      },
    },
  })
  // Without an error it is a notice of the browser, such as that sizes are told a frame later.
  window.addEventListener('error', ({ error }) => error && report(error))
  window.addEventListener('unhandledrejection', ({ reason }) => report(reason))
}

export interface ErrorWatcher {
  watch(context: BrowserContext): Promise<void>
  /** Until the test ends, errors with one of these texts in them are no fault. */
  expectErrors(...texts: string[]): void
}

/** A test fails on an uncaught error and on whatever a page calls an error. */
export function watchErrors(): ErrorWatcher {
  let errors: string[] = []
  let expected: string[] = []

  afterEach(() => {
    const unexpected = errors.filter((error) => !expected.some((text) => error.includes(text)))
    errors = []
    expected = []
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
        if (message.type() !== 'error' || REQUEST_FAILED.test(text) || READING_ENDED.test(text)) return
        // Without the network much is missed, and told; nothing may break.
        if (!wasOffline || text.startsWith('Uncaught')) errors.push(text)
      })
      await context.addInitScript(showErrors)
    },
    expectErrors: (...texts) => void expected.push(...texts),
  }
}
