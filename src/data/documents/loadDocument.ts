import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { isNotFound } from '@/data/agent/agentFailures'

/**
 * Returns undefined only if the document does not exist. All other errors are thrown. Otherwise the caller might
 * replace an existing document with a new one.
 */
export async function loadDocument<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
): Promise<T | undefined> {
  return database.get<T>(id).catch((error) => {
    if (isNotFound(error)) return undefined
    throw error
  })
}
