import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { isConflict, isNotFound } from '@/data/agent/agentFailures'
import type { Pouch } from '@/data/agent/loadPouch'
import { summarizeCompilation } from '@/data/documents/summarizeCompilation'
import { runInQueue } from '@/data/documents/documentQueues'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'

const isCompilation = (document: StoredDocument): document is CompilationDocument =>
  document.type === 'Compilation'

/** Only the items themselves know their words, and whether one of the two devices has removed them. */
async function withCounts(database: AgentDatabase, joined: StoredDocument): Promise<StoredDocument> {
  if (!isCompilation(joined)) return joined
  const options = { keys: joined.items, include_docs: true }
  const { rows } = await database.allDocs<CompilationItemDocument>(options)
  const items = rows.flatMap(({ key, value }) => (value?.deleted ? [] : [key]))
  const counts = summarizeCompilation(rows.flatMap(({ doc }) => doc ?? []))
  return { ...joined, ...counts, items, selectionsCount: items.length } as CompilationDocument
}

/**
 * Who deletes a compilation deletes its items with it. One that was changed elsewhere at that time comes back with
 * what was added to it there, and not at all when that was nothing.
 */
async function dropDeletedItems(
  database: AgentDatabase,
  compilation: CompilationDocument,
): Promise<StoredDocument> {
  const { rows } = await database.allDocs({ keys: compilation.items })
  if (!rows.some(({ value }) => value?.deleted)) return compilation
  const { _id, _rev } = compilation
  const left = await withCounts(database, mergeDocuments(compilation, compilation))
  const written = isCompilation(left) && left.items.length ? left : { _id, _rev, _deleted: true }
  await database.pouch.put(written)
  return written
}

/** Another tab has the same documents, and joins them too: what it has removed meanwhile is not there. */
async function readRevisions(pouch: Pouch, id: string, revisions: string[]): Promise<StoredDocument[]> {
  const reads = revisions.map((rev) =>
    pouch.get<StoredDocument>(id, { rev }).catch((error) => {
      if (!isNotFound(error)) throw error
      return []
    }),
  )
  return (await Promise.all(reads)).flat()
}

async function joinRevisions(database: AgentDatabase, id: string): Promise<StoredDocument> {
  const { pouch } = database
  const { _conflicts: losers = [], ...winner } = await pouch.get<StoredDocument>(id, { conflicts: true })
  const others = await readRevisions(pouch, id, losers.sort())
  if (!others.length) return isCompilation(winner) ? dropDeletedItems(database, winner) : winner
  const joined = await withCounts(database, others.reduce<StoredDocument>(mergeDocuments, winner))
  if (JSON.stringify(joined) !== JSON.stringify(mergeDocuments(winner, winner))) await pouch.put(joined)
  // Only after the joined document stands: until then the losers hold what the winner lacks.
  await pouch.bulkDocs(others.map(({ _id, _rev }) => ({ _id, _rev, _deleted: true })))
  return joined
}

/** A change made here meanwhile is joined as well. */
async function joinUntilStored(database: AgentDatabase, id: string): Promise<StoredDocument> {
  return joinRevisions(database, id).catch((error) => {
    if (isConflict(error)) return joinUntilStored(database, id)
    if (isNotFound(error)) return { _id: id, _deleted: true }
    throw error
  })
}

/**
 * Replication leaves two revisions where two devices changed one document apart from each other, and shows
 * only one. Joins them, and answers the documents as they stand then; without ids looks at all.
 */
export async function mergeConflicts(database: AgentDatabase, ids?: string[]): Promise<StoredDocument[]> {
  const options = { include_docs: true, conflicts: true, ...(ids && { keys: ids }) }
  const { rows } = await database.pouch.allDocs<StoredDocument>(options)
  const documents = rows.flatMap((row) => ('doc' in row && row.doc ? [row.doc] : []))
  return Promise.all(
    documents.map((document) =>
      document._conflicts?.length || (ids && isCompilation(document))
        ? runInQueue(`${database.name}/${document._id}`, () => joinUntilStored(database, document._id))
        : document,
    ),
  )
}
