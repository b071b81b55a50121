export interface MessageParams {
  version?: string
  buildNumber?: string
  level: string
  windowId: string
  url: string
}

/** One log message as the server gets it. */
export interface Message {
  type: string
  text: string
  params: MessageParams
  timestamp: number
  /** Set when the message is handed to its sender. */
  runId?: string
}
