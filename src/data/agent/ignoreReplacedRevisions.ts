import type { Pouch } from '@/data/agent/loadPouch'

/** The result for one of a document's newest revisions. `ids` are the hashes of its history, newest first. */
type OpenRevision = { ok: { _revisions?: { start: number; ids: string[] } } } | { missing: string }

/** Returns the document's revisions, and all earlier revisions that they have replaced. */
async function loadRevisionHistory(pouch: Pouch, id: string): Promise<Set<string>> {
  const options = { open_revs: 'all', revs: true } as const
  const openRevisions = (await pouch.get(id, options).catch(() => [])) as unknown as OpenRevision[]
  return new Set(
    openRevisions.flatMap((revision) => {
      const { start, ids } = ('ok' in revision && revision.ok._revisions) || { start: 0, ids: [] }
      return ids.map((hash, age) => `${start - age}-${hash}`)
    }),
  )
}

/**
 * Keeps replication from loading revisions that this device has already replaced. With `auto_compaction`, PouchDB
 * deletes replaced revisions and then reports them as missing. The server would send them again, and they would look
 * like changes from another device.
 */
export function ignoreReplacedRevisions(pouch: Pouch): Pouch {
  const findMissingRevisions = pouch.revsDiff.bind(pouch) as (
    diff: PouchDB.Core.RevisionDiffOptions,
  ) => Promise<PouchDB.Core.RevisionDiffResponse>
  const revsDiff: typeof findMissingRevisions = async (revisions) => {
    const results = Object.entries(await findMissingRevisions(revisions)).map(
      async ([id, { missing = [], ...rest }]) => {
        const history = await loadRevisionHistory(pouch, id)
        return [id, { ...rest, missing: missing.filter((rev) => !history.has(rev)) }] as const
      },
    )
    return Object.fromEntries((await Promise.all(results)).filter(([, { missing }]) => missing.length))
  }
  return Object.assign(pouch, { revsDiff })
}
