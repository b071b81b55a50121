export type ResponseType = 'json' | 'text' | 'blob' | 'arraybuffer'

export interface HttpRequest {
  url: string
  method?: string
  /**
   * In ms. If it is missing or 0, `HttpClient.http` uses the default, and `HttpClient.send` waits without limit.
   * `HttpClient.get` uses `maxTimeout` instead.
   */
  timeout?: number
  data?: unknown
  params?: object
  headers?: Record<string, string | undefined>
  responseType?: ResponseType
  priority?: RequestPriority
  /** HTTP error statuses that the caller can handle. Most others count as a network error. */
  expectedStatuses?: readonly number[]
  /**
   * Set for requests for files, and for other large responses: "reading" if the user is waiting for it, "download" if it
   * is stored for later. On a slow connection, these requests may take longer than `timeout`.
   */
  filePurpose?: 'reading' | 'download'
}
