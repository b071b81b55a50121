import type { IncomingMessage } from 'node:http'
import { HttpError } from '../http/HttpError'
import { readBody } from '../http/readBody'
import { parseJson } from '../rest/parseJson'

const megabyte = 1024 * 1024
/** Replication sends many documents in one request. */
const maxBodyBytes = 16 * megabyte
/** The limit for everything that a user sends until the server restarts. */
const maxBytesPerUser = 1024 * megabyte

/**
 * Returns the function `acceptBody`. It returns false if a request is too large, or if the user would exceed the limit
 * for all requests together. Otherwise, it adds the size of the request to what the user has already sent.
 */
export function createBodyLimit(): (user: string, request: IncomingMessage) => boolean {
  const sentBytes = new Map<string, number>()
  return (user, { headers }) => {
    // A request with `Transfer-Encoding` does not say how large it is, so it is never accepted.
    const bytes = headers['transfer-encoding'] ? Infinity : Number(headers['content-length'] ?? 0)
    const sum = (sentBytes.get(user) ?? 0) + bytes
    if (bytes > maxBodyBytes || sum > maxBytesPerUser) return false
    sentBytes.set(user, sum)
    return true
  }
}

const isStringList = (value: unknown): boolean =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string')

/**
 * Parses the body of a request and stores it in `request.body`. express-pouchdb would crash the server if it could not
 * parse a body. The field `_body` tells it that this has already been done.
 */
export async function parseBody(request: IncomingMessage, operation: string): Promise<void> {
  const { 'content-type': type = 'application/json', 'content-length': length = '0' } = request.headers
  if (!/^application\/json\b/i.test(type)) {
    throw new HttpError(400, 'The Content-Type must be application/json.')
  }
  if (length === '0') return
  const body = parseJson((await readBody(request, maxBodyBytes)).toString())
  if (typeof body !== 'object' || body === null) {
    throw new HttpError(400, 'The request body must be a JSON object.')
  }
  if (operation.startsWith('_revs_diff') && !Object.values(body).every(isStringList)) {
    throw new HttpError(400, 'Each value must be a list of revision ids.')
  }
  Object.assign(request, { body, _body: true })
}
