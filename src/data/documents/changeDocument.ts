import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { createFailure, isConflict } from '@/data/agent/agentFailures'
import { runInQueue } from '@/data/documents/documentQueues'
import { loadDocument } from '@/data/documents/loadDocument'

const TRIES = 5

/**
 * Gives the fields that change, and leaves what it is given as it is. `undefined` takes a field away,
 * no answer at all leaves the document alone.
 */
type Change<T, Fields> = (stored: T | undefined) => Fields

async function tryChange<T extends StoredDocument>(
  database: AgentDatabase,
  id: string,
  change: Change<T, Partial<T> | undefined>,
): Promise<T | undefined> {
  const stored = await loadDocument<T>(database, id)
  const changed = change(stored)
  if (!changed) return stored
  const document = { ...stored, ...changed, _id: id, ...(stored && { _rev: stored._rev }) } as T
  if (stored && JSON.stringify(document) === JSON.stringify(stored)) return stored
  const { rev } = await database.put({ ...document })
  return { ...document, _rev: rev }
}

/**
 * The only way in which a document on the device is written. Reads it, applies the change, writes it when
 * something differs, and answers what is stored then; a revision that came in between starts this again.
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
    for (let tries = 0; tries < TRIES; tries++) {
      try {
        return await tryChange(database, id, change)
      } catch (error) {
        if (!isConflict(error)) throw error
      }
    }
    throw createFailure(409, 'conflict', `Document update conflict: ${id}`)
  })
}
