import type { IncomingMessage, ServerResponse } from 'node:http'

/** A request and the response to it. */
export interface HttpExchange {
  readonly request: IncomingMessage
  readonly response: ServerResponse
  readonly method: string
  /**
   * The encoded path. The handlers of `/server/` receive only the part after their own name, such as "/user/profile"
   * for `/server/rest/user/profile`.
   */
  readonly path: string
  readonly query: URLSearchParams
}
