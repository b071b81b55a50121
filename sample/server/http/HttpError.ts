/**
 * An error that is sent to the client. Only these statuses are possible, because after other error statuses, the client
 * checks the connection and repeats the request later.
 */
export class HttpError extends Error {
  constructor(
    readonly status: 400 | 501,
    message: string,
  ) {
    super(message)
  }
}
