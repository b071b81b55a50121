import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { createFailure, isConflict } from '@/data/agent/agentFailures'
import { runInQueue } from '@/data/documents/documentQueues'
import { loadDocument } from '@/data/documents/loadDocument'

const MAX_ATTEMPTS = 5

/**
 * Returns the changed fields, or undefined to leave the document unchanged. A field with the value `undefined` is
 * removed. Must not modify `stored`.
 */
type Change<T, Fields> = (stored: T | undefined) => Fields

async function changeDocumentOnce<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
  change: Change<T, Partial<T> | undefined>,
): Promise<T | undefined> {
  const stored = await loadDocument<T>(database, id)
  const changed = change(stored)
  if (!changed) return stored
  const document = { ...stored, ...changed, _id: id, ...(stored && { _rev: stored._rev }) } as T
  if (stored && JSON.stringify(document) === JSON.stringify(stored)) return stored
  // A copy, because `put` changes the `_id` of the object that it receives.
  const { rev } = await database.put({ ...document })
  return { ...document, _rev: rev }
}

/**
 * Loads a document, applies the change, saves it if it differs, and returns the stored document. Repeats this if the
 * document was changed in the meantime. All changes of the user's documents must use this function.
 */
export function changeDocument<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
  change: Change<T, Partial<T>>,
): Promise<T>
export function changeDocument<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
  change: Change<T, Partial<T> | undefined>,
): Promise<T | undefined>
export function changeDocument<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
  change: Change<T, Partial<T> | undefined>,
): Promise<T | undefined> {
  return runInQueue(`${database.name}/${database.toStoredId(id)}`, async () => {
    for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
      try {
        return await changeDocumentOnce(database, id, change)
      } catch (error) {
        if (!isConflict(error)) throw error
      }
    }
    throw createFailure(409, 'conflict', `Document update conflict: ${id}`)
  })
}
