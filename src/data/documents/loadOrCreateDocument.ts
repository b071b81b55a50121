import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'

/**
 * The stored document, or the given one, which is stored then. The same on every device, it is one revision
 * wherever it meets itself.
 */
export async function loadOrCreateDocument<T extends StoredDocument>(
  database: AgentDatabase,
  created: T,
): Promise<T> {
  return (
    (await changeDocument<T>(database, created._id, (stored) => (stored ? undefined : created))) ?? created
  )
}
