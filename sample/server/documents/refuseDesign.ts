interface Written {
  docs: { _id?: string }[]
}
type Done = (error: object | null, answers?: object[]) => void

/** The one door through which an adapter takes every write: single, in bulk, copied or replicated. */
interface WritableAdapter {
  _bulkDocs: (written: Written, options: object, done: Done) => void
}

const forbidden = { error: true, status: 403, name: 'forbidden', message: 'No functions of users.' }

/** A design document holds functions, which would run in the process of the server. */
export function refuseDesign(database: PouchDB.Database): void {
  const adapter = database as unknown as WritableAdapter
  const write = adapter._bulkDocs
  adapter._bulkDocs = (written, options, done) => {
    if (written.docs.some(({ _id }) => String(_id).startsWith('_design/'))) done(forbidden)
    else write.call(adapter, written, options, done)
  }
}
