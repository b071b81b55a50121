type Ids = [id: string, state: object, branches: Ids[]]

interface Branch {
  pos: number
  ids: Ids
}

interface ReadableAdapter {
  _getRevisionTree: (id: string, done: (error: unknown, tree?: Branch[]) => void) => void
  _get: (id: string, options: { rev?: string; latest?: boolean }, done: unknown) => void
}

const isIn = ({ pos, ids: [id, , branches] }: Branch, revision: string): boolean =>
  revision === `${pos}-${id}` || branches.some((ids) => isIn({ pos: pos + 1, ids }, revision))

/** Asked for what came after a revision that it does not know, the adapter would end the process. */
export function preventReadCrash(database: PouchDB.Database): void {
  const adapter = database as unknown as ReadableAdapter
  const read = adapter._get
  adapter._get = (id, options, done) => {
    const { rev, latest } = options
    if (!rev || !latest) return read.call(adapter, id, options, done)
    adapter._getRevisionTree(id, (_error, tree = []) => {
      const isKnown = tree.some((branch) => isIn(branch, rev))
      read.call(adapter, id, { ...options, latest: isKnown }, done)
    })
  }
}
