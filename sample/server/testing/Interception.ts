/** What a test changes about the requests whose URL contains `url`, and about their responses. */
export interface Interception {
  url: string
  /** The number of requests to which this applies. By default, it applies to all. */
  times?: number
  /** Waits before handling the request, in ms. */
  delay?: number
  /** Keeps the request waiting until the test calls `stopIntercepting`. */
  hold?: boolean
  /** Sends this response instead of the real one. */
  response?: { status?: number; body?: unknown }
  /** Sends only this many bytes of the response, as if the file were shorter. */
  cutAfterBytes?: number
  /** Handles the request, but closes the connection instead of responding. */
  loseResponse?: boolean
  /** Sends the whole file, even if the request has a `Range` header. */
  ignoreRange?: boolean
}

/** A request that has reached the server. */
export interface ReceivedRequest {
  method: string
  /** Without the origin. */
  url: string
  /** Recorded only for POST and PUT requests below `/server/rest`, and if the response is cut or lost. */
  body: string
}
