import type { StoredDocument } from '@/core/StoredDocument'
import type { Pouch } from '@/data/agent/loadPouch'

/** A document as replication sends it. `ids` are the hashes of its revisions, newest first. */
interface SentDocument extends StoredDocument {
  _revisions?: { start: number; ids: string[] }
}

/** The form in which replication calls `bulkDocs`. */
type SaveDocuments = (request: { docs: SentDocument[] }, options?: object) => Promise<{ error?: unknown }[]>

/** Removes the revisions before `knownId`, which the server has already. */
function shortenHistory(document: SentDocument, knownId: string | undefined): SentDocument {
  const { start = 0, ids = [] } = document._revisions ?? {}
  const knownIndex = knownId === undefined ? -1 : ids.indexOf(knownId)
  return knownIndex < 0 ? document : { ...document, _revisions: { start, ids: ids.slice(0, knownIndex + 1) } }
}

/**
 * Makes replication send only the new revisions of a document's history. PouchDB would send the ids of the last 1000
 * revisions with each change, which are 35 KB. The first time, the whole history is sent.
 */
export function shortenHistories(remote: Pouch): Pouch {
  /** The newest revision that the server has received from this page, by document id. */
  const sentIds = new Map<string, string>()
  const saveDocuments = remote.bulkDocs.bind(remote) as unknown as SaveDocuments
  const bulkDocs: SaveDocuments = async ({ docs, ...request }, options) => {
    const shortened = docs.map((document) => shortenHistory(document, sentIds.get(document._id)))
    const results = await saveDocuments({ ...request, docs: shortened }, options)
    // The response lists only documents that were not saved.
    if (results.some(({ error }) => error)) return results
    for (const { _id, _revisions } of docs) {
      if (_revisions?.ids[0]) sentIds.set(_id, _revisions.ids[0])
    }
    return results
  }
  return Object.assign(remote, { bulkDocs })
}
