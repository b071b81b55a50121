import type { ErrorType } from '@/core/constants/application/ErrorTypes'
import type { HttpRequest } from '@/data/HttpRequest'

/** Its `type` tells a lost connection, a cancellation and what the server does not support from each other. */
export class HttpFailure extends Error {
  type?: ErrorType
  /** No answer came in time. */
  isLate = false
  readonly request: { status: number }

  constructor(
    readonly reason: unknown,
    readonly config: HttpRequest,
    status = 0,
  ) {
    super()
    // The reason of a cancellation may be a record, and callers look for it here.
    Object.assign(this, { message: reason })
    this.request = { status }
    // Logs write this down: where the code was tells nothing of it, and what was sent may be private.
    Object.defineProperty(this, 'stack', {
      get: () => [reason, this.type, status, config.url].filter(Boolean).join(' '),
    })
  }
}
