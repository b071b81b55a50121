import type { IncomingMessage, ServerResponse } from 'node:http'

/** One request below `/server/` and the place for its answer. */
export interface HttpExchange {
  readonly request: IncomingMessage
  readonly response: ServerResponse
  readonly method: string
  /** What follows the first name below `/server/`, as it was sent. */
  readonly path: string
  readonly query: URLSearchParams
}
