import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { isNotFound } from '@/data/agent/agentFailures'

/** Only a missing document counts as none: a new one must not take the place of one that could not be read. */
export async function loadDocument<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
): Promise<T | undefined> {
  return database.get<T>(id).catch((error) => {
    if (isNotFound(error)) return undefined
    throw error
  })
}
