import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { agentEvents } from '@/data/agent/agentEvents'
import { describeFailure } from '@/data/agent/agentFailures'

interface ChangeMessage {
  database: string
  /** The stored ids, with their suffix. */
  ids: string[]
}

const logger = getLogger('otherTabs')
const channel = new BroadcastChannel('written documents')

async function loadChangedDocuments({ pouch }: AgentDatabase, keys: string[]): Promise<StoredDocument[]> {
  const { rows } = await pouch.allDocs({ keys, include_docs: true })
  return rows.flatMap((row): StoredDocument[] => {
    if ('error' in row) return []
    return row.doc ? [row.doc] : [{ _id: row.id, _deleted: true }]
  })
}

/**
 * Tells the other tabs of this browser which documents have changed. All tabs use the same databases, so replication
 * does not report these changes to them. A tab that receives the message triggers the event for documents from other
 * devices.
 */
export const otherTabs = {
  announceChanges: (database: string, ids: string[]): void =>
    channel.postMessage({ database, ids } satisfies ChangeMessage),

  listen(database: AgentDatabase): void {
    channel.onmessage = ({ data: { database: name, ids } }: MessageEvent<ChangeMessage>) => {
      if (name !== database.name) return
      loadChangedDocuments(database, ids)
        .then((docs) => agentEvents.trigger('update_received', { docs }, database.customDbName))
        .catch((error) => logger.warn('Could not load the changes of another tab:', describeFailure(error)))
    }
  },

  stopListening(): void {
    channel.onmessage = null
  },
}
