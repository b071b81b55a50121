import { extname } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { fileMapName } from '../../library/publishing/writePublication'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendResponse } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import type { Services } from '../Services'
import { parseByteRange } from './parseByteRange'

const types: Record<string, string> = {
  '.json': 'application/json; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.m4a': 'audio/mp4',
  '.webp': 'image/webp',
  '.png': 'image/png',
}
const pack = promisify(gzip)
const yearInSeconds = 31_536_000

async function findFile(
  { path }: HttpExchange,
  { publications }: Services,
): Promise<{ name: string; bytes: Buffer }> {
  const [id, name, ...rest] = parsePathSegments(path)
  const bytes = id && name && rest.length === 0 ? await publications.read(id, name) : undefined
  if (!name || !bytes) throw new HttpError(400, `There is no file ${path}.`)
  return { name, bytes }
}

function describe(name: string): Record<string, string> {
  const type = types[extname(name)] ?? 'application/octet-stream'
  // All other files are named by their contents.
  const cache = name === fileMapName ? 'no-store' : `public, max-age=${yearInSeconds}, immutable`
  return { 'Content-Type': type, 'Cache-Control': cache }
}

function replyRange(
  { response }: HttpExchange,
  bytes: Buffer,
  range: [number, number],
  headers: object,
): void {
  const [start, end] = range
  const place = { 'Content-Range': `bytes ${start}-${end - 1}/${bytes.length}` }
  sendResponse(response, 206, bytes.subarray(start, end), { ...headers, ...place })
}

/** A whole file of a publication; some browsers load sound only in ranges. */
export async function handleFileRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { request, response } = exchange
  const { name, bytes } = await findFile(exchange, services)
  const headers = { ...describe(name), 'Accept-Ranges': 'bytes' }
  const range = parseByteRange(request.headers.range, bytes.length)
  if (range) return replyRange(exchange, bytes, range, headers)
  const packs = name.endsWith('.json') && /\bgzip\b/.test(String(request.headers['accept-encoding']))
  if (!packs) return sendResponse(response, 200, bytes, headers)
  sendResponse(response, 200, await pack(bytes), {
    ...headers,
    'Content-Encoding': 'gzip',
    Vary: 'Accept-Encoding',
  })
}

/** Exactly the bytes asked for, never compressed. */
export async function handleRangeRequest(exchange: HttpExchange, services: Services): Promise<void> {
  const { name, bytes } = await findFile(exchange, services)
  const range = parseByteRange(exchange.request.headers.range, bytes.length)
  if (!range) throw new HttpError(400, 'The header "Range" is missing.')
  replyRange(exchange, bytes, range, describe(name))
}
