import { HttpFailure } from '@/data/HttpFailure'
import type { HttpRequest, ResponseType } from '@/data/HttpRequest'

export interface HttpResponse<T = unknown> {
  data: T
  status: number
  statusText: string
  headers: Headers
  config: HttpRequest
}

/** The full address with the query written out; records and lists travel as JSON text. */
export function getUri({ url, params = {} }: HttpRequest): string {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (value === undefined || value === null) continue
    query.append(key, typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  // Before its version 17, Safari does not know the `size` of a query.
  if (!String(query)) return url
  return `${url}${url.includes('?') ? '&' : '?'}${query}`
}

const isFileBody = (data: unknown): data is Blob | ArrayBuffer | FormData | URLSearchParams =>
  [Blob, ArrayBuffer, FormData, URLSearchParams].some((type) => data instanceof type)

function toRequestInit({ method = 'get', data, headers = {}, priority }: HttpRequest): RequestInit {
  const sent = new Headers()
  for (const [name, value] of Object.entries(headers)) if (value !== undefined) sent.set(name, value)
  const init = { method: method.toUpperCase(), headers: sent, priority }
  if (data === undefined || data === null) return init
  if (isFileBody(data)) return { ...init, body: data }
  if (!sent.has('Content-Type')) sent.set('Content-Type', 'application/json')
  return { ...init, body: JSON.stringify(data) }
}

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

/** When bytes have come last: as long as they do, the network is slow, not lost. */
export const lastArrival = { ofAny: -Infinity, ofPatient: -Infinity, ofDownload: -Infinity }

/** In ms: for so long a download lets others go first, when no other one comes either. */
const LONGEST_PATIENCE = 600_000

function watchTime({ timeout = 0, patience = 0 }: HttpRequest, onTimeout: () => void): () => void {
  const start = performance.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = start + Math.min(patience, LONGEST_PATIENCE)
  const wait = (): void => {
    const shared = patience === Infinity ? lastArrival.ofDownload : start
    const left = Math.max(start, shared, Math.min(lastArrival.ofAny, end)) + timeout - performance.now()
    if (left > 0) timer = setTimeout(wait, left)
    else onTimeout()
  }
  if (timeout) wait()
  return () => clearTimeout(timer)
}

/** In bytes; it arrives long before the time is out. */
const SMALL_FILE = 100_000
/** Of those that are read at once, several share a slow line. */
const SMALL_SHARE = 10_000

function noteArrivals(response: Response, { patience }: HttpRequest): Response {
  const note = (): void => {
    lastArrival.ofAny = performance.now()
    if (patience) lastArrival.ofPatient = lastArrival.ofAny
    if (patience === Infinity) lastArrival.ofDownload = lastArrival.ofAny
  }
  note()
  // To look at the parts of thousands of sounds that are saved would keep the page busy.
  const small = patience && patience < Infinity ? SMALL_SHARE : SMALL_FILE
  if (!response.body || Number(response.headers.get('content-length') ?? Infinity) < small) return response
  const noting = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, controller) {
      note()
      controller.enqueue(bytes)
    },
  })
  return new Response(response.body.pipeThrough(noting), response)
}

/**
 * One exchange with `fetch`. Fails on every status from 400 on, and when the body has not arrived in time.
 * Whoever aborts gives the reason, which becomes the message of the failure.
 */
export async function fetchResponse<T>(
  config: HttpRequest,
  aborter = new AbortController(),
): Promise<HttpResponse<T>> {
  const { signal } = aborter
  const stopWatching = watchTime(config, () => aborter.abort(TIMED_OUT))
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
    const reason = isLate ? `no answer within ${config.timeout} ms` : String(error)
    const isCancelled = signal.aborted && !isLate
    const failure = new HttpFailure(isCancelled ? signal.reason : `Network Error: ${reason}`, config, status)
    throw Object.assign(failure, { isLate })
  } finally {
    stopWatching()
  }
}
