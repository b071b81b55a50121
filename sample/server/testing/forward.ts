/*
 * Repeats a request whose stream has already been read, taking the host and port from its own
 * socket and the body from the caller. The marker header makes `TestRoom.handle` pass the copy
 * straight to the back end.
 */
import { request as send, type IncomingMessage } from 'node:http'
import { readBody } from '../http/readBody'

export const forwardedHeader = 'x-forwarded-by-test'

/** Sends a request on to the same server, past all interferences, and gives the complete answer. */
export async function forward(
  request: IncomingMessage,
  body: Buffer,
): Promise<{ status: number; headers: IncomingMessage['headers']; body: Buffer }> {
  const { localAddress: host, localPort: port } = request.socket
  // `identity` asks for an uncompressed answer, so that a cut counts bytes of the content itself.
  const headers = { ...request.headers, [forwardedHeader]: 'true', 'accept-encoding': 'identity' }
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    send({ host, port, path: request.url, method: request.method, headers }, resolve)
      .on('error', reject)
      .end(body)
  })
  return { status: answer.statusCode ?? 200, headers: answer.headers, body: await readBody(answer) }
}
