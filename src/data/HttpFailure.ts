import type { ErrorType } from '@/core/constants/application/ErrorTypes'
import type { HttpRequest } from '@/data/HttpRequest'

/** Its `type` says whether the connection was lost, the request was canceled or the server does not support it. */
export class HttpFailure extends Error {
  type?: ErrorType
  /** Whether the request has reached its timeout. */
  isLate = false
  /** The status is 0 if no response has arrived. */
  readonly request: { status: number }

  constructor(
    readonly reason: unknown,
    readonly config: HttpRequest,
    status = 0,
  ) {
    super()
    // Callers read the reason of a cancellation from `message`. It can be an object, which `super` would turn into text.
    Object.assign(this, { message: reason })
    this.request = { status }
    // Logs contain the stack. This one says which request has failed, but not what was sent, which can be private.
    Object.defineProperty(this, 'stack', {
      get: () => [reason, this.type, status, config.url].filter(Boolean).join(' '),
    })
  }
}
