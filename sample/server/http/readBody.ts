import type { IncomingMessage } from 'node:http'
import { RequestFailure } from './RequestFailure'

const maxBytes = 64 * 1024 * 1024

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length
    if (size > maxBytes) throw new RequestFailure(400, 'The body is too large.')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}
