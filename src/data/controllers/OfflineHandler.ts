import type { AgentDatabase } from '@/data/agent/AgentDatabase'

/** The databases that a handler reads and changes, and their owner. */
export interface DocumentContext {
  userRW: AgentDatabase
  query: AgentDatabase
  owner: string
  destroyLocalDB: (name: string) => Promise<void>
}

interface Handler {
  answer(data: unknown, context: DocumentContext): Promise<unknown>
}

/**
 * Answers a request on the device: returns the data of the response. Each handler declares its own type of request
 * data. TypeScript only allows this because the type comes from a method, whose parameters are compared less strictly.
 */
export type OfflineHandler = Handler['answer']
