/**
 * An error that is sent to the client with this status. The client treats other error statuses as a lost connection.
 */
export class HttpError extends Error {
  constructor(
    readonly status: 400 | 501,
    message: string,
  ) {
    super(message)
  }
}
