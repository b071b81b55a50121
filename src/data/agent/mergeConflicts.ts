import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { isConflict, isNotFound } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'
import { runInQueue } from '@/data/documents/documentQueues'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import { summarizeCompilation } from '@/data/documents/summarizeCompilation'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'

/**
 * The document that says which changes were checked for conflicts. PouchDB never replicates documents whose id starts
 * with "_local/".
 */
const CHECKED_ID = '_local/checked'

interface CheckedState extends StoredDocument {
  /** The number of the last change that was checked. Undefined before the first check. */
  sequence?: number
}

const isCompilation = (document: StoredDocument): document is CompilationDocument =>
  document.type === 'Compilation'

/**
 * Returns a document in the form in which `mergeDocuments` creates it, with sorted fields. All devices must save the
 * same text.
 */
const normalizeDocument = <T extends StoredDocument>(document: T): T => mergeDocuments(document, document)

/**
 * Removes deleted items from a merged compilation and counts its words again. Both need the documents of the items.
 * Other documents are returned unchanged.
 */
async function updateCompilation(database: AgentDatabase, merged: StoredDocument): Promise<StoredDocument> {
  if (!isCompilation(merged)) return merged
  const options = { keys: merged.items, include_docs: true }
  const { rows } = await database.allDocs<CompilationItemDocument>(options)
  const items = rows.flatMap(({ key, value }) => (value?.deleted ? [] : [key]))
  const summary = summarizeCompilation(rows.flatMap(({ doc }) => doc ?? []))
  return { ...merged, ...summary, items, selectionsCount: items.length } as CompilationDocument
}

/**
 * Removes deleted items from a compilation, and deletes the compilation if none are left. This is needed after one
 * device has deleted a compilation while another one changed it: replication then deletes the items, but keeps the
 * changed compilation.
 */
async function removeDeletedItems(
  database: AgentDatabase,
  compilation: CompilationDocument,
): Promise<StoredDocument> {
  const { rows } = await database.allDocs({ keys: compilation.items })
  if (!rows.some(({ value }) => value?.deleted)) return compilation
  const { _id, _rev } = compilation
  const updated = await updateCompilation(database, normalizeDocument(compilation))
  const hasItems = isCompilation(updated) && updated.items.length
  const result = hasItems ? updated : { _id, _rev, _deleted: true }
  await database.pouch.put(result)
  return result
}

/** Leaves out revisions that are missing: another tab may have merged and removed them in the meantime. */
async function loadRevisions(pouch: Pouch, id: string, revisions: string[]): Promise<StoredDocument[]> {
  const loads = revisions.map((rev) =>
    pouch.get<StoredDocument>(id, { rev }).catch((error) => {
      if (!isNotFound(error)) throw error
      return []
    }),
  )
  return (await Promise.all(loads)).flat()
}

/** Merges all revisions of a document into one, and returns it. */
async function mergeRevisions(database: AgentDatabase, id: string): Promise<StoredDocument> {
  const { pouch } = database
  const { _conflicts: conflicts = [], ...winner } = await pouch.get<StoredDocument>(id, { conflicts: true })
  // Sorted, so that devices that merge the same revisions get the same document.
  const others = await loadRevisions(pouch, id, conflicts.sort())
  if (!others.length) return isCompilation(winner) ? removeDeletedItems(database, winner) : winner
  const merged = await updateCompilation(database, others.reduce<StoredDocument>(mergeDocuments, winner))
  const isChanged = JSON.stringify(merged) !== JSON.stringify(normalizeDocument(winner))
  if (isChanged) await pouch.put(merged)
  // The other revisions must be deleted last: until the merged document is saved, only they contain their changes.
  await pouch.bulkDocs(others.map(({ _id, _rev }) => ({ _id, _rev, _deleted: true })))
  return merged
}

/** Merges again if the document was changed in the meantime. */
async function mergeUntilSaved(database: AgentDatabase, id: string): Promise<StoredDocument> {
  return mergeRevisions(database, id).catch((error) => {
    if (isConflict(error)) return mergeUntilSaved(database, id)
    if (isNotFound(error)) return { _id: id, _deleted: true }
    throw error
  })
}

/**
 * Merges the revisions of documents that were changed on two devices at the same time. Replication keeps both
 * revisions, but PouchDB returns only one of them. Returns the documents as they are stored afterwards.
 */
export async function mergeConflicts(database: AgentDatabase, ids: string[]): Promise<StoredDocument[]> {
  const options = { include_docs: true, conflicts: true, keys: ids }
  const { rows } = await database.pouch.allDocs<StoredDocument>(options)
  const documents = rows.flatMap((row) => ('doc' in row && row.doc ? [row.doc] : []))
  return Promise.all(
    documents.map((document) =>
      // A compilation that has just arrived can need a repair even without a conflict: see `removeDeletedItems`.
      document._conflicts?.length || isCompilation(document)
        ? runInQueue(`${database.name}/${document._id}`, () => mergeUntilSaved(database, document._id))
        : document,
    ),
  )
}

/**
 * Merges the conflicts that have arrived since the last call, even if that was in an earlier page. Reading all documents
 * at each start and after each interruption would take seconds for a user with thousands of notes.
 */
export async function mergeUncheckedConflicts(database: AgentDatabase): Promise<void> {
  const { pouch } = database
  const checked = await pouch.get<CheckedState>(CHECKED_ID).catch((error): CheckedState => {
    if (!isNotFound(error)) throw error
    return { _id: CHECKED_ID }
  })
  const options = { since: checked.sequence, include_docs: true, conflicts: true }
  const { results, last_seq: sequence } = await pouch.changes<StoredDocument>(options)
  if (!results.length) return
  // Compilations can need a repair even without a conflict: see `removeDeletedItems`.
  const ids = results.flatMap(({ id, doc }) => (doc && (doc._conflicts || isCompilation(doc)) ? [id] : []))
  await mergeConflicts(database, ids)
  // Changes that were made during the check belong to the next one.
  await pouch.put({ ...checked, sequence: Number(sequence) }).catch((error) => {
    // Another tab has saved its own check in the meantime.
    if (!isConflict(error)) throw error
  })
}
