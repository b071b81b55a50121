import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest, ResponseType } from '@/data/HttpRequest'

export interface HttpResponse<T = unknown> {
  data: T
  status: number
  statusText: string
  headers: Headers
  config: HttpRequest
}

/** Returns the URL with `params` as its query. Objects and lists are written as JSON, missing values are left out. */
export function getUri({ url, params = {} }: HttpRequest): string {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (value === undefined || value === null) continue
    query.append(key, typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  // `URLSearchParams.size` does not exist in Safari 16.
  if (!String(query)) return url
  return `${url}${url.includes('?') ? '&' : '?'}${query}`
}

/** Whether the data is sent as it is. All other data, also text, is sent as JSON. */
const canSendUnchanged = (data: unknown): data is Blob | ArrayBuffer | FormData | URLSearchParams =>
  [Blob, ArrayBuffer, FormData, URLSearchParams].some((type) => data instanceof type)

function toRequestInit({ method = 'get', data, headers = {}, priority }: HttpRequest): RequestInit {
  const sentHeaders = new Headers()
  for (const [name, value] of Object.entries(headers)) if (value !== undefined) sentHeaders.set(name, value)
  const init = { method: method.toUpperCase(), headers: sentHeaders, priority }
  if (data === undefined || data === null) return init
  if (canSendUnchanged(data)) return { ...init, body: data }
  if (!sentHeaders.has('Content-Type')) sentHeaders.set('Content-Type', 'application/json')
  return { ...init, body: JSON.stringify(data) }
}

/** Returns the text unchanged if it is not JSON. */
function parseJsonOrText(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

async function readBody(response: Response, type: ResponseType = 'json'): Promise<unknown> {
  if (type === 'blob') return response.blob()
  if (type === 'arraybuffer') return response.arrayBuffer()
  const text = await response.text()
  return type === 'json' ? parseJsonOrText(text) : text
}

/**
 * When data has last arrived, in the time of `performance.now()`. As long as data arrives, the connection is slow, but
 * not lost.
 */
export const lastArrival = { ofAnyData: -Infinity, ofFile: -Infinity }

const TIMED_OUT = Symbol('timed out')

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

const RESPONSE_LOST = Symbol('response lost')

/**
 * In ms. If no data of a file arrives for this time, its response counts as lost, even if other requests still receive
 * data. Downloads have more time, because up to 30 of them share the connection. Besides, most are smaller than
 * `MIN_WATCHED_SIZE`, so that the whole body must arrive within this time.
 */
const LOSS_LIMITS = {
  reading: { headers: 10_000, body: 20_000 },
  download: { headers: 60_000, body: 180_000 },
}

/**
 * In bytes. For smaller bodies, `watchArrivals` does not report each part that arrives. That takes time, so the limit
 * is higher for downloads, which can be thousands of audio files.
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

/**
 * Sends a request with `fetch`. Rejects if the status is 400 or higher, or if the response is lost. If the caller aborts
 * the request, the reason becomes the message of the failure. `abortAfterTimeout` applies the timeout.
 *
 * `attempt` counts from 0. Each attempt to load a file has twice as much time as the one before, in case the connection
 * is only slow.
 */
export async function fetchResponse<T>(
  config: HttpRequest,
  signal: AbortSignal,
  attempt = 0,
): Promise<HttpResponse<T>> {
  const aborter = createLinkedAborter(signal)
  const lossLimits = config.filePurpose && LOSS_LIMITS[config.filePurpose]
  let lossTimer: ReturnType<typeof setTimeout> | undefined
  const restartLossTimer = (limit = 0): void => {
    clearTimeout(lossTimer)
    if (limit) lossTimer = setTimeout(() => aborter.abort(RESPONSE_LOST), limit * 2 ** attempt)
  }
  const handleArrival = (): void => {
    lastArrival.ofAnyData = performance.now()
    if (config.filePurpose) lastArrival.ofFile = lastArrival.ofAnyData
    restartLossTimer(lossLimits?.body)
  }
  let status = 0
  try {
    restartLossTimer(lossLimits?.headers)
    const response = await fetch(getUri(config), { ...toRequestInit(config), signal: aborter.signal })
    status = response.status
    const { statusText, headers } = response
    if (!response.ok) throw new HttpFailure(`Request failed with status code ${status}`, config, status)
    const data = (await readBody(watchArrivals(response, config, handleArrival), config.responseType)) as T
    return { data, status, statusText, headers, config }
  } catch (error) {
    if (error instanceof HttpFailure) throw error
    const { aborted, reason } = aborter.signal
    if (reason === TIMED_OUT) {
      const failure = new HttpFailure(
        `Network Error: no response within ${config.timeout} ms`,
        config,
        status,
      )
      throw Object.assign(failure, { hasTimedOut: true })
    }
    const isCanceled = aborted && reason !== RESPONSE_LOST
    throw new HttpFailure(isCanceled ? reason : `Network Error: ${String(error)}`, config, status)
  } finally {
    clearTimeout(lossTimer)
  }
}
