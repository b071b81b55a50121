import { compact, intersection, mapValues, pickBy, union } from 'es-toolkit'
import type { StoredDocument } from '@/core/StoredDocument'
import type { Pouch } from '@/data/agent/loadPouch'

/** A document as replication sends it. `ids` are the hashes of its revisions, newest first. */
interface SentDocument extends StoredDocument {
  _revisions?: { start: number; ids: string[] }
}

/** The form in which replication calls `bulkDocs`. */
type SaveDocuments = (request: { docs: SentDocument[] }, options?: object) => Promise<{ error?: unknown }[]>

/** The form in which replication calls `revsDiff`: lists of revisions by document id. */
type FindMissingRevisions = (
  revisions: Record<string, string[]>,
) => Promise<Record<string, { missing?: string[] }>>

/** Removes the revisions before `knownRev`, which the server has already. */
function shortenHistory(document: SentDocument, knownRev: string | undefined): SentDocument {
  const { start = 0, ids = [] } = document._revisions ?? {}
  const knownIndex = ids.findIndex((id, age) => `${start - age}-${id}` === knownRev)
  return knownIndex < 0 ? document : { ...document, _revisions: { start, ids: ids.slice(0, knownIndex + 1) } }
}

/**
 * Makes replication send only the new revisions of a document's history. PouchDB would send the ids of the last 1000
 * revisions with each change, which are 35 KB. The first time, the whole history is sent.
 */
export function shortenHistories(remote: Pouch): Pouch {
  /** The newest revision that the server has received from this page, by document id. */
  const sentRevisions = new Map<string, string>()
  const saveDocuments = remote.bulkDocs.bind(remote) as unknown as SaveDocuments
  const findMissingRevisions = remote.revsDiff.bind(remote) as unknown as FindMissingRevisions

  /**
   * Replication calls this before it sends documents. Also asks for the revisions that were sent before: the server
   * loses them if its administrator restores a backup. It then needs the whole history. Otherwise, a device with an
   * older revision would take the new one for a conflict, and bring back what the user has deleted.
   */
  const revsDiff: FindMissingRevisions = async (revisions) => {
    const response = await findMissingRevisions(
      mapValues(revisions, (revs, id) => union(revs, compact([sentRevisions.get(id)]))),
    )
    const results = mapValues(response, ({ missing = [], ...rest }, id) => {
      if (missing.includes(sentRevisions.get(id) ?? '')) sentRevisions.delete(id)
      return { ...rest, missing: intersection(missing, revisions[id] ?? []) }
    })
    return pickBy(results, ({ missing }) => missing.length > 0) as typeof response
  }

  const bulkDocs: SaveDocuments = async ({ docs, ...request }, options) => {
    const shortened = docs.map((document) => shortenHistory(document, sentRevisions.get(document._id)))
    const results = await saveDocuments({ ...request, docs: shortened }, options)
    // The response lists only documents that were not saved.
    if (results.some(({ error }) => error)) return results
    for (const { _id, _rev } of docs) if (_rev) sentRevisions.set(_id, _rev)
    return results
  }
  return Object.assign(remote, { bulkDocs, revsDiff })
}
