import { getLogger } from '@/core/logging/Logger'
import { toLogText } from '@/core/logging/toLogText'

/** Errors whose text changes each time are not recognised as the same. They must not flood the server either. */
const MAX_ERRORS = 50

const logger = getLogger('uncaughtErrors')
const loggedTexts = new Set<string>()

/** An object that is not an error can contain data of the user, so only the names of its fields are logged. */
const describeError = (error: unknown): string =>
  typeof error !== 'object' || error instanceof Error
    ? toLogText([error])
    : `object with the fields ${Object.keys(error ?? {}).join(', ')}`

/** Logs the same error only once, because it can happen again in every frame. */
function logOnce(error: unknown): void {
  const text = describeError(error)
  if (loggedTexts.has(text) || loggedTexts.size === MAX_ERRORS) return
  loggedTexts.add(text)
  logger.error(`Uncaught ${text}`)
}

/** Logs the errors that no code catches: those of timers and event listeners, and of promises that are not awaited. */
export function logUncaughtErrors(): void {
  window.addEventListener('error', ({ error }) => {
    // Notices of the browser contain no error, such as "ResizeObserver loop completed with undelivered notifications".
    if (error) logOnce(error)
  })
  window.addEventListener('unhandledrejection', ({ reason }) => logOnce(reason))
}
