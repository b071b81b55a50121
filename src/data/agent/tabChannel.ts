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

const logger = getLogger('tabChannel')
const channel = new BroadcastChannel('written documents')

async function loadChangedDocuments({ pouch }: AgentDatabase, keys: string[]): Promise<StoredDocument[]> {
  const { rows } = await pouch.allDocs({ keys, include_docs: true })
  return rows.flatMap((row): StoredDocument[] => {
    if ('error' in row) return []
    return row.doc ? [row.doc] : [{ _id: row.id, _deleted: true }]
  })
}

/**
 * Exchanges messages with the other tabs of this browser about changed documents. All tabs use the same databases, so
 * replication does not report changes of one tab to the others. A tab that receives the message triggers
 * `update_received`, as if the documents had arrived from another device.
 */
export const tabChannel = {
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
