import type { StoredDocument } from '@/core/StoredDocument'
import { EventChannel } from '@/data/agent/EventChannel'

export interface DocumentChange {
  docs?: StoredDocument[]
}

interface AgentEvents {
  /** The databases of this owner have been opened. */
  init: [owner: string]
  init_data_filled: [documents: StoredDocument[]]
  start_sync_finished: [database: string]
  on_complete_data: []
  update_received: [change: DocumentChange, database: string]
  update_sent: [change: DocumentChange, database: string]
}

/**
 * Reports what happened to the user's documents: the databases were opened or filled, documents arrived or were sent.
 */
export const agentEvents = new EventChannel<AgentEvents>()
