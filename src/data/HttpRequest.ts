export type ResponseType = 'json' | 'text' | 'blob' | 'arraybuffer'

export interface HttpRequest {
  url: string
  method?: string
  /** In ms; 0 or none waits without limit. */
  timeout?: number
  data?: unknown
  params?: object
  headers?: Record<string, string | undefined>
  responseType?: ResponseType
  priority?: RequestPriority
  /** Statuses that answer this request; with any other one they stand for a lost connection. */
  answers?: readonly number[]
  /**
   * In ms: on a slow line it waits so much longer for its turn while bytes of any request arrive. Downloads wait without
   * end for each other.
   */
  patience?: number
}
