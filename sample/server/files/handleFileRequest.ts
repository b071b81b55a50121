import { extname } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { fileMapName } from '../../library/publishing/writePublication'
import { HttpError } from '../http/HttpError'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendResponse } from '../http/sendResponse'
import type { Services } from '../Services'
import { parseByteRange, type ByteRange } from './parseByteRange'

const contentTypes: Record<string, string> = {
  '.json': 'application/json; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.m4a': 'audio/mp4',
  '.webp': 'image/webp',
  '.png': 'image/png',
}
const compress = promisify(gzip)
const yearInSeconds = 31_536_000

async function readPublicationFile(
  { path }: HttpExchange,
  { publications }: Services,
): Promise<{ name: string; bytes: Buffer }> {
  const [id, name, ...rest] = parsePathSegments(path)
  const bytes = id && name && rest.length === 0 ? await publications.read(id, name) : undefined
  if (!name || !bytes) throw new HttpError(400, `The file ${path} was not found.`)
  return { name, bytes }
}

function createHeaders(name: string): Record<string, string> {
  const contentType = contentTypes[extname(name)] ?? 'application/octet-stream'
  // The names of all other files contain a hash of their content, so they can be cached for ever.
  const cacheControl = name === fileMapName ? 'no-store' : `public, max-age=${yearInSeconds}, immutable`
  return { 'Content-Type': contentType, 'Cache-Control': cacheControl }
}

function sendRange(
  { response }: HttpExchange,
  bytes: Buffer,
  { start, end }: ByteRange,
  headers: object,
): void {
  const contentRange = `bytes ${start}-${end - 1}/${bytes.length}`
  sendResponse(response, 206, bytes.subarray(start, end), { ...headers, 'Content-Range': contentRange })
}

/** Sends a file of a publication. Supports ranges, because some browsers, such as Safari, need them for audio. */
export async function handleFileRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { request, response } = exchange
  const { name, bytes } = await readPublicationFile(exchange, services)
  const headers = { ...createHeaders(name), 'Accept-Ranges': 'bytes' }
  const range = parseByteRange(request.headers.range, bytes.length)
  if (range) return sendRange(exchange, bytes, range, headers)
  const canCompress = name.endsWith('.json') && /\bgzip\b/.test(String(request.headers['accept-encoding']))
  if (!canCompress) return sendResponse(response, 200, bytes, headers)
  sendResponse(response, 200, await compress(bytes), {
    ...headers,
    'Content-Encoding': 'gzip',
    Vary: 'Accept-Encoding',
  })
}

/**
 * Sends a range of a file, from the URL at which the application loads the text of books in parts. The range counts
 * uncompressed bytes, so the response is never compressed.
 */
export async function handleRangeRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { name, bytes } = await readPublicationFile(exchange, services)
  const range = parseByteRange(exchange.request.headers.range, bytes.length)
  if (!range) throw new HttpError(400, 'The header "Range" is missing.')
  sendRange(exchange, bytes, range, createHeaders(name))
}
