import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { agentEvents } from '@/data/agent/agentEvents'
import { describeFailure } from '@/data/agent/agentFailures'

interface Written {
  database: string
  /** As they are stored. */
  ids: string[]
}

const logger = getLogger('otherTabs')
const channel = new BroadcastChannel('written documents')

async function readWritten({ pouch }: AgentDatabase, keys: string[]): Promise<StoredDocument[]> {
  const { rows } = await pouch.allDocs({ keys, include_docs: true })
  return rows.flatMap((row): StoredDocument[] => {
    if ('error' in row) return []
    return row.doc ? [row.doc] : [{ _id: row.id, _deleted: true }]
  })
}

/**
 * Tabs share the databases. What one of them writes the others find there already, so that no replication brings it:
 * they tell each other, and announce it like what comes from another device.
 */
export const otherTabs = {
  announceChanges: (database: string, ids: string[]): void =>
    channel.postMessage({ database, ids } satisfies Written),

  listen(database: AgentDatabase): void {
    channel.onmessage = ({ data: { database: name, ids } }: MessageEvent<Written>) => {
      if (name !== database.name) return
      readWritten(database, ids)
        .then((docs) => agentEvents.trigger('update_received', { docs }, database.customDbName))
        .catch((error) => logger.warn('what another tab has written was not read:', describeFailure(error)))
    }
  },

  stopListening(): void {
    channel.onmessage = null
  },
}
