import type { StoredDocument } from '@/core/StoredDocument'
import { EventChannel } from '@/data/agent/EventChannel'

export interface DocumentChange {
  docs?: StoredDocument[]
}

/** `database` is the short name, such as "user_rw". */
interface AgentEvents {
  /** The databases of this owner have been opened. */
  init: [owner: string]
  /** Documents were loaded from the server at a sign-in, or guest work was merged with the account's documents. */
  init_data_filled: [documents: StoredDocument[]]
  /** The first run of the replication has exchanged all existing changes. */
  start_sync_finished: [database: string]
  /** A later run has exchanged all existing changes, for example after a lost connection. */
  on_complete_data: []
  /** Documents were changed on another device or in another tab. */
  update_received: [change: DocumentChange, database: string]
  /** Changed documents were sent to the document server. */
  update_sent: [change: DocumentChange, database: string]
}

/**
 * Reports what happened to the user's documents: the databases were opened or filled, documents arrived or were sent.
 */
export const agentEvents = new EventChannel<AgentEvents>()
