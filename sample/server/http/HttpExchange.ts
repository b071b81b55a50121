import type { IncomingMessage, ServerResponse } from 'node:http'

/** A request to a URL below `/server/`, and the response to it. */
export interface HttpExchange {
  readonly request: IncomingMessage
  readonly response: ServerResponse
  readonly method: string
  /** The encoded path without its first segment, such as "/user/profile" for `/server/rest/user/profile`. */
  readonly path: string
  readonly query: URLSearchParams
}
