import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'

/**
 * Loads a document. If it does not exist, saves the new one. The new document must be the same on every device: then
 * the devices create the same revision, and replication causes no conflict.
 */
export async function loadOrCreateDocument<T extends StoredDocument>(
  database: AgentDatabase,
  newDocument: T,
): Promise<T> {
  const document = await changeDocument<T>(database, newDocument._id, (stored) =>
    stored ? undefined : newDocument,
  )
  // The document always exists now, but TypeScript does not know that.
  return document ?? newDocument
}
