type Ids = [id: string, state: object, branches: Ids[]]

interface RevisionTree {
  pos: number
  ids: Ids
}

interface ReadableAdapter {
  _getRevisionTree: (id: string, done: (error: unknown, trees?: RevisionTree[]) => void) => void
  _get: (id: string, options: { rev?: string; latest?: boolean }, done: unknown) => void
}

const hasRevision = ({ pos, ids: [id, , branches] }: RevisionTree, revision: string): boolean =>
  revision === `${pos}-${id}` || branches.some((ids) => hasRevision({ pos: pos + 1, ids }, revision))

/**
 * With the option `latest`, PouchDB returns the newest successor of a revision. If the revision does not exist, that
 * ends the process. So this removes the option from such requests.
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
