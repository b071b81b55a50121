import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest, ResponseType } from '@/data/HttpRequest'

export interface HttpResponse<T = unknown> {
  data: T
  status: number
  statusText: string
  headers: Headers
  config: HttpRequest
}

/** Returns the URL with its query. Objects and lists in `params` are written as JSON. */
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

const isFileBody = (data: unknown): data is Blob | ArrayBuffer | FormData | URLSearchParams =>
  [Blob, ArrayBuffer, FormData, URLSearchParams].some((type) => data instanceof type)

function toRequestInit({ method = 'get', data, headers = {}, priority }: HttpRequest): RequestInit {
  const sentHeaders = new Headers()
  for (const [name, value] of Object.entries(headers)) if (value !== undefined) sentHeaders.set(name, value)
  const init = { method: method.toUpperCase(), headers: sentHeaders, priority }
  if (data === undefined || data === null) return init
  if (isFileBody(data)) return { ...init, body: data }
  if (!sentHeaders.has('Content-Type')) sentHeaders.set('Content-Type', 'application/json')
  return { ...init, body: JSON.stringify(data) }
}

/** Returns the text unchanged if it is not JSON. */
function parseIfJson(text: string): unknown {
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
  return type === 'json' ? parseIfJson(text) : text
}

const TIMED_OUT = Symbol('timed out')

/**
 * When data has last arrived, in the time of `performance.now()`. As long as data arrives, the connection is slow, but
 * not lost.
 */
export const lastArrival = { ofAny: -Infinity, ofFile: -Infinity, ofDownload: -Infinity }

/** In ms: a request for a file may exceed its timeout by this much while data of other requests arrives. */
const EXTRA_TIME = { reading: 60_000, download: 600_000 }

function watchTimeout({ timeout = 0, filePurpose }: HttpRequest, onTimeout: () => void): () => void {
  const start = performance.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = start + (filePurpose ? EXTRA_TIME[filePurpose] : 0)
  const check = (): void => {
    // Downloads wait for each other without limit.
    const shared = filePurpose === 'download' ? lastArrival.ofDownload : start
    const timeLeft = Math.max(start, shared, Math.min(lastArrival.ofAny, end)) + timeout - performance.now()
    if (timeLeft > 0) timer = setTimeout(check, timeLeft)
    else onTimeout()
  }
  if (timeout) check()
  return () => clearTimeout(timer)
}

/**
 * In bytes: while larger bodies arrive, each part is noted. This takes time, so the limit is higher for downloads, which
 * can be thousands of audio files.
 */
const MIN_WATCHED_SIZE = { reading: 10_000, download: 100_000 }

/** Updates `lastArrival` now and while the body arrives. Returns the response to read. */
function noteArrivals(response: Response, { filePurpose }: HttpRequest): Response {
  const note = (): void => {
    lastArrival.ofAny = performance.now()
    if (filePurpose) lastArrival.ofFile = lastArrival.ofAny
    if (filePurpose === 'download') lastArrival.ofDownload = lastArrival.ofAny
  }
  note()
  const size = Number(response.headers.get('content-length') ?? Infinity)
  if (!response.body || size < MIN_WATCHED_SIZE[filePurpose ?? 'download']) return response
  const watchedBody = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, controller) {
      note()
      controller.enqueue(bytes)
    },
  })
  return new Response(response.body.pipeThrough(watchedBody), response)
}

/**
 * Sends a request with `fetch`. Rejects if the status is 400 or higher, or if the body has not arrived in time. If the
 * caller aborts the request, the reason becomes the message of the failure.
 */
export async function fetchResponse<T>(
  config: HttpRequest,
  aborter = new AbortController(),
): Promise<HttpResponse<T>> {
  const { signal } = aborter
  const stopWatching = watchTimeout(config, () => aborter.abort(TIMED_OUT))
  let status = 0
  try {
    const response = await fetch(getUri(config), { ...toRequestInit(config), signal })
    status = response.status
    const { statusText, headers } = response
    if (!response.ok) throw new HttpFailure(`Request failed with status code ${status}`, config, status)
    const data = (await readBody(noteArrivals(response, config), config.responseType)) as T
    return { data, status, statusText, headers, config }
  } catch (error) {
    if (error instanceof HttpFailure) throw error
    const isLate = signal.reason === TIMED_OUT
    const reason = isLate ? `no response within ${config.timeout} ms` : String(error)
    const isCanceled = signal.aborted && !isLate
    const failure = new HttpFailure(isCanceled ? signal.reason : `Network Error: ${reason}`, config, status)
    throw Object.assign(failure, { isLate })
  } finally {
    stopWatching()
  }
}
