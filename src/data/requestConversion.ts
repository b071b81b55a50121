import type { HttpRequest, ResponseType } from '@/data/HttpRequest'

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

/** Returns the options for `fetch`. */
export function toRequestInit({ method = 'get', data, headers = {}, priority }: HttpRequest): RequestInit {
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

export async function readBody(response: Response, type: ResponseType = 'json'): Promise<unknown> {
  if (type === 'blob') return response.blob()
  if (type === 'arraybuffer') return response.arrayBuffer()
  const text = await response.text()
  return type === 'json' ? parseJsonOrText(text) : text
}
