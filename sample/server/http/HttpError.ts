/** A request that is answered with an error status. The client takes any status but 400 and 501 for a lost connection. */
export class HttpError extends Error {
  constructor(
    readonly status: 400 | 501,
    message: string,
  ) {
    super(message)
  }
}
