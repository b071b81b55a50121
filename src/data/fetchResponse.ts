import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest } from '@/data/HttpRequest'
import { getUri, readBody, toRequestInit } from '@/data/requestConversion'
import { createLossTimer, lastArrival, RESPONSE_LOST, TIMED_OUT } from '@/data/requestTimeouts'

export interface HttpResponse<T = unknown> {
  data: T
  status: number
  statusText: string
  headers: Headers
  config: HttpRequest
}

/**
 * In bytes. For smaller bodies, `watchArrivals` does not report each part that arrives. That takes time, so the limit
 * is higher for downloads, which can be thousands of audio files. Requests that are not for files have the same limit
 * as downloads, because `createLossTimer` does not watch them.
 */
const MIN_WATCHED_SIZE = { reading: 10_000, download: 100_000 }

/**
 * Calls `onArrival` now and whenever a part of the body arrives. The caller must read the returned response instead of
 * the original one.
 */
function watchArrivals(response: Response, { filePurpose }: HttpRequest, onArrival: () => void): Response {
  onArrival()
  const size = Number(response.headers.get('content-length') ?? Infinity)
  if (!response.body || size < MIN_WATCHED_SIZE[filePurpose ?? 'download']) return response
  const watchedBody = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, controller) {
      onArrival()
      controller.enqueue(bytes)
    },
  })
  return new Response(response.body.pipeThrough(watchedBody), response)
}

/** Creates a controller that is also aborted by `signal`. `AbortSignal.any` does not exist in Safari 16. */
function createLinkedAborter(signal: AbortSignal): AbortController {
  const aborter = new AbortController()
  const abort = (): void => aborter.abort(signal.reason)
  if (signal.aborted) abort()
  else signal.addEventListener('abort', abort, { once: true })
  return aborter
}

/** Creates the failure of a request whose response has not arrived completely. `signal` is that of the request. */
function createNetworkFailure(
  error: unknown,
  { aborted, reason }: AbortSignal,
  config: HttpRequest,
  status: number,
): HttpFailure {
  if (reason === TIMED_OUT) {
    const message = `Network Error: no response within ${config.timeout} ms`
    return Object.assign(new HttpFailure(message, config, status), { hasTimedOut: true, isAborted: true })
  }
  const isCanceled = aborted && reason !== RESPONSE_LOST
  const message = isCanceled ? reason : `Network Error: ${String(error)}`
  return Object.assign(new HttpFailure(message, config, status), { isAborted: aborted })
}

/**
 * Sends a request with `fetch`. Rejects if the status is 400 or higher, or if the response is lost. If the caller
 * aborts the request, the reason becomes the message of the failure. `abortAfterTimeout` applies the timeout. `attempt`
 * counts from 0.
 */
export async function fetchResponse<T>(
  config: HttpRequest,
  signal: AbortSignal,
  attempt = 0,
): Promise<HttpResponse<T>> {
  const aborter = createLinkedAborter(signal)
  const lossTimer = createLossTimer(config, attempt, aborter)
  const handleArrival = (): void => {
    lastArrival.ofAnyData = performance.now()
    if (config.filePurpose) lastArrival.ofFile = lastArrival.ofAnyData
    lossTimer.restart('body')
  }
  let status = 0
  try {
    lossTimer.restart('headers')
    const response = await fetch(getUri(config), { ...toRequestInit(config), signal: aborter.signal })
    status = response.status
    const { statusText, headers } = response
    if (!response.ok) throw new HttpFailure(`Request failed with status code ${status}`, config, status)
    const data = (await readBody(watchArrivals(response, config, handleArrival), config.responseType)) as T
    return { data, status, statusText, headers, config }
  } catch (error) {
    throw error instanceof HttpFailure ? error : createNetworkFailure(error, aborter.signal, config, status)
  } finally {
    lossTimer.stop()
  }
}
