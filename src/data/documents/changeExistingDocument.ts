/*
 * Passes the change on to `changeDocument` with a check that the document exists, and converts the
 * saved document to a `WriteResult`.
 */
import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { notFound } from '@/data/agent/agentFailures'
import { changeDocument } from '@/data/documents/changeDocument'
import { toWriteResult } from '@/data/documents/toWriteResult'

/** Changes a document. Rejects if it does not exist. */
export async function changeExistingDocument<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
  change: (stored: T) => Partial<T>,
): Promise<WriteResult> {
  const changed = await changeDocument<T>(database, id, (stored) => {
    // Throwing inside the change ends the attempt before `put`, so a missing document is not
    // created.
    if (!stored) throw notFound(id)
    return change(stored)
  })
  return toWriteResult(changed)
}
