import type { HttpRequest } from '@/data/HttpRequest'

/**
 * When data has last arrived, in the time of `performance.now()`. As long as data arrives, the connection is slow, but
 * not lost.
 */
export const lastArrival = { ofAnyData: -Infinity, ofFile: -Infinity }

/** The reason with which `abortAfterTimeout` aborts a request. */
export const TIMED_OUT = Symbol('timed out')

/**
 * Aborts a request that exceeds its timeout. On a slow connection, files can wait for each other for a long time, so
 * their timeout starts again whenever data of any request arrives. Returns a function that cancels the timeout.
 */
export function abortAfterTimeout(
  { timeout = 0, filePurpose }: HttpRequest,
  aborter: AbortController,
): () => void {
  const start = performance.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  const check = (): void => {
    const timeoutStart = filePurpose ? Math.max(start, lastArrival.ofAnyData) : start
    const timeLeft = timeoutStart + timeout - performance.now()
    if (timeLeft > 0) timer = setTimeout(check, timeLeft)
    else aborter.abort(TIMED_OUT)
  }
  if (timeout) check()
  return () => clearTimeout(timer)
}

/** How often a GET request is sent at most if its response does not arrive. */
export const MAX_ATTEMPTS = 3

/** The reason with which `createLossTimer` aborts a request. */
export const RESPONSE_LOST = Symbol('response lost')

/**
 * In ms. If no data of a file arrives for this time, its response counts as lost, even if other requests still receive
 * data. Downloads have more time, because up to 30 of them share the connection. Besides, `fetchResponse` does not
 * notice when parts of a small file arrive, so that its whole body must arrive within this time.
 */
const LOSS_LIMITS = {
  reading: { headers: 10_000, body: 20_000 },
  download: { headers: 60_000, body: 180_000 },
}

interface LossTimer {
  restart: (waitingFor: 'headers' | 'body') => void
  stop: () => void
}

/**
 * Aborts a request for a file if no data of it arrives for a while. Does nothing for other requests. Each attempt has
 * twice as much time as the one before, in case the connection is only slow. The last attempt of a download may wait for
 * its headers without limit: over HTTP/1.1, browsers load only six files at a time, and a waiting request looks like one
 * whose response is lost.
 */
export function createLossTimer(
  { filePurpose }: HttpRequest,
  attempt: number,
  aborter: AbortController,
): LossTimer {
  const limits = filePurpose && LOSS_LIMITS[filePurpose]
  const canWaitForHeaders = filePurpose === 'download' && attempt === MAX_ATTEMPTS - 1
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = (): void => clearTimeout(timer)
  return {
    restart(waitingFor) {
      stop()
      if (canWaitForHeaders && waitingFor === 'headers') return
      if (limits) timer = setTimeout(() => aborter.abort(RESPONSE_LOST), limits[waitingFor] * 2 ** attempt)
    },
    stop,
  }
}
