export interface MessageParams {
  version?: string
  buildNumber?: string
  level: string
  windowId: string
  url: string
}

/** A log message in the form in which it is sent to the server. */
export interface Message {
  type: string
  text: string
  params: MessageParams
  timestamp: number
  /** Added by `MessageBufferService`. */
  runId?: string
}
