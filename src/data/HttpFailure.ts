import type { ErrorType } from '@/core/constants/application/ErrorTypes'
import type { HttpRequest } from '@/data/HttpRequest'

/** The error of a failed request. Its `type` is a lost connection, a cancellation or an unsupported request. */
export class HttpFailure extends Error {
  type?: ErrorType
  /** Whether the response did not arrive in time. */
  hasTimedOut = false
  /** Whether the application has ended the request, for example because the response did not arrive in time. */
  isAborted = false
  /** Contains only the status of the response, or 0 if none has arrived. The request itself is in `config`. */
  readonly request: { status: number }

  constructor(
    readonly reason: unknown,
    readonly config: HttpRequest,
    status = 0,
  ) {
    super()
    // Callers read the reason of a cancellation from `message`, even if it is an object.
    Object.assign(this, { message: reason })
    this.request = { status }
    // Logs contain the stack. It is a short summary here, because a stack trace would not help, and the sent data may
    // be private.
    Object.defineProperty(this, 'stack', {
      get: () => [reason, this.type, status, config.url].filter(Boolean).join(' '),
    })
  }
}
