import type { Pouch } from '@/data/agent/loadPouch'

type Leaf = { ok: { _revisions?: { start: number; ids: string[] } } } | { missing: string }

/** All revisions that led to those which stand now. */
async function readHistory(pouch: Pouch, id: string): Promise<Set<string>> {
  const options = { open_revs: 'all', revs: true } as const
  const leaves = (await pouch.get(id, options).catch(() => [])) as unknown as Leaf[]
  return new Set(
    leaves.flatMap((leaf) => {
      const { start, ids } = ('ok' in leaf && leaf.ok._revisions) || { start: 0, ids: [] }
      return ids.map((hash, age) => `${start - age}-${hash}`)
    }),
  )
}

/**
 * A database that compacts itself has only the names of the revisions that it has replaced, and replication would
 * take them for missing: what was just overwritten would come back from the server like news of another device.
 */
export function ignoreReplacedRevisions(pouch: Pouch): Pouch {
  const findMissing = pouch.revsDiff.bind(pouch) as (
    diff: PouchDB.Core.RevisionDiffOptions,
  ) => Promise<PouchDB.Core.RevisionDiffResponse>
  const revsDiff: typeof findMissing = async (asked) => {
    const found = Object.entries(await findMissing(asked)).map(async ([id, { missing = [], ...rest }]) => {
      const history = await readHistory(pouch, id)
      return [id, { ...rest, missing: missing.filter((rev) => !history.has(rev)) }] as const
    })
    return Object.fromEntries((await Promise.all(found)).filter(([, { missing }]) => missing.length))
  }
  return Object.assign(pouch, { revsDiff })
}
