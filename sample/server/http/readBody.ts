import type { IncomingMessage } from 'node:http'
import { HttpError } from './HttpError'

/**
 * Reads the body of a request. Throws if it is too large, but only after reading it to its end: a browser ignores the
 * response while it is still sending.
 */
export async function readBody(request: IncomingMessage, maxBytes = 1024 * 1024): Promise<Buffer> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length
    if (size <= maxBytes) chunks.push(chunk)
  }
  if (size > maxBytes) throw new HttpError(400, 'The request body is too large.')
  return Buffer.concat(chunks)
}
