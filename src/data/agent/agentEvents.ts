import type { StoredDocument } from '@/core/StoredDocument'
import { EventChannel } from '@/data/agent/EventChannel'

export interface DocumentChange {
  docs?: StoredDocument[]
}

interface AgentEvents {
  /** The databases of this owner are open. */
  init: [owner: string]
  init_data_filled: [documents: StoredDocument[]]
  start_sync_finished: [database: string]
  on_complete_data: []
  update_received: [change: DocumentChange, database: string]
  update_sent: [change: DocumentChange, database: string]
}

/** The one channel on which the local agent says what happened to the user's documents. */
export const agentEvents = new EventChannel<AgentEvents>()
