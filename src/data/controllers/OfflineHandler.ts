import type { AgentDatabase } from '@/data/agent/AgentDatabase'

/** Where a handler finds the documents, and whose they are. */
export interface DocumentContext {
  userRW: AgentDatabase
  query: AgentDatabase
  owner: string
  destroyLocalDB: (name: string) => Promise<void>
}

interface Handler {
  answer(data: unknown, place: DocumentContext): Promise<unknown>
}

/**
 * Answers one action of a controller on the device, with the data of the answer. Each states the request data
 * that the callers of its action send; taken from a method, so that the table takes them all.
 */
export type OfflineHandler = Handler['answer']
