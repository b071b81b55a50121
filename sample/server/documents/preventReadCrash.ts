/** PouchDB's record of a revision and the revisions that follow it. */
type RevisionNode = [id: string, state: object, branches: RevisionNode[]]

interface RevisionTree {
  /** The number of the first revision, such as 1 in "1-a". */
  pos: number
  ids: RevisionNode
}

interface ReadableAdapter {
  _getRevisionTree: (id: string, done: (error: unknown, trees?: RevisionTree[]) => void) => void
  _get: (id: string, options: { rev?: string; latest?: boolean }, done: unknown) => void
}

const hasRevision = ({ pos, ids: [id, , branches] }: RevisionTree, revision: string): boolean =>
  revision === `${pos}-${id}` || branches.some((ids) => hasRevision({ pos: pos + 1, ids }, revision))

/**
 * Prevents a crash in PouchDB. With the option `latest`, it returns the newest successor of a revision, but crashes the
 * server if the revision does not exist. For such a revision, this function switches the option off.
 */
export function preventReadCrash(database: PouchDB.Database): void {
  const adapter = database as unknown as ReadableAdapter
  const read = adapter._get
  adapter._get = (id, options, done) => {
    const { rev, latest } = options
    if (!rev || !latest) return read.call(adapter, id, options, done)
    adapter._getRevisionTree(id, (_error, trees = []) => {
      const exists = trees.some((tree) => hasRevision(tree, rev))
      read.call(adapter, id, { ...options, latest: exists }, done)
    })
  }
}
