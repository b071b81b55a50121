import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { loadDocument } from '@/data/documents/loadDocument'

/**
 * Loads a document of which each user has only one. If there is none with the expected id, returns the first one with
 * the prefix.
 */
export async function loadSingleDocument<T extends StoredDocument>(
  database: AgentDatabase,
  prefix: string,
  id: string,
): Promise<T | undefined> {
  return (await loadDocument<T>(database, id)) ?? (await database.getAllByPrefix<T>(prefix))[0]
}
