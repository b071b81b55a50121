import { request as send, type IncomingMessage } from 'node:http'
import { readBody } from '../http/readBody'

/** Test servers neither record nor intercept a request with this header. */
export const bypassHeader = 'x-forwarded-by-test'

/** Sends a request to the same server again, without interceptions, and returns the complete response. */
export async function forwardRequest(
  request: IncomingMessage,
  body: Buffer,
): Promise<{ status: number; headers: IncomingMessage['headers']; body: Buffer }> {
  const { localAddress: host, localPort: port } = request.socket
  const headers = { ...request.headers, [bypassHeader]: 'true', 'accept-encoding': 'identity' }
  const response = await new Promise<IncomingMessage>((resolve, reject) => {
    send({ host, port, path: request.url, method: request.method, headers }, resolve)
      .on('error', reject)
      .end(body)
  })
  return { status: response.statusCode ?? 200, headers: response.headers, body: await readBody(response) }
}
