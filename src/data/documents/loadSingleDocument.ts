import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { loadDocument } from '@/data/documents/loadDocument'

/** The one document of its kind: that of the owner's own id, else the first whose id has the same beginning. */
export async function loadSingleDocument<T extends StoredDocument>(
  database: AgentDatabase,
  prefix: string,
  ownId: string,
): Promise<T | undefined> {
  return (await loadDocument<T>(database, ownId)) ?? (await database.getAllByPrefix<T>(prefix))[0]
}
