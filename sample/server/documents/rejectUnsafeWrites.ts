import { countBy, isPlainObject } from 'es-toolkit'

interface SentDocument {
  _id?: string
  _rev?: string
  _revisions?: { start?: unknown; ids?: unknown }
  _rev_tree?: unknown
  _attachments?: Record<string, { stub?: unknown; data?: unknown }>
}
interface Written {
  docs: SentDocument[]
}
type Done = (error: object | null, answers?: object[]) => void

/** The one door through which an adapter takes every write: single, in bulk, copied or replicated. */
interface WritableAdapter {
  _bulkDocs: (written: Written, options: object, done: Done) => void
}

const forbidden = { error: true, status: 403, name: 'forbidden', message: 'No functions of users.' }
const broken = { error: true, status: 400, name: 'bad_request', message: 'This is not a document.' }

/** A device keeps no more of one document, and the time to join them grows with their square. */
const mostRevisions = 1000
/** Versions of one document that arrive together: the time to join them grows with their cube. */
const mostVersions = 100

/** From 2^53 on the number after it is the same one. No changes lead there from here. */
const isNumber = (value: unknown): boolean => Number.isInteger(value) && Number(value) <= 2 ** 50

const isHistory = ({ start, ids }: { start?: unknown; ids?: unknown }): boolean =>
  isNumber(start) &&
  Array.isArray(ids) &&
  ids.length > 0 &&
  ids.length <= Math.min(Number(start), mostRevisions) &&
  ids.every((id) => typeof id === 'string')

const isFile = ({ stub, data }: { stub?: unknown; data?: unknown }): boolean =>
  Boolean(stub) || typeof data === 'string' || Buffer.isBuffer(data)

/** The adapter believes these fields. Broken ones end the process, at once or whenever the document is read. */
const isSound = ({ _rev, _revisions, _rev_tree, _attachments }: SentDocument): boolean =>
  _rev_tree === undefined &&
  (_rev === undefined || isNumber(parseInt(_rev))) &&
  (_revisions === undefined || (isPlainObject(_revisions) && isHistory(_revisions))) &&
  Object.values(_attachments ?? {}).every((file) => isPlainObject(file) && isFile(file))

const isWritable = (docs: SentDocument[]): boolean =>
  docs.every(isSound) &&
  Object.values(countBy(docs, ({ _id }) => String(_id))).every((versions) => versions <= mostVersions)

/** A design document holds functions, which would run in the process of the server. */
export function rejectUnsafeWrites(database: PouchDB.Database): void {
  const adapter = database as unknown as WritableAdapter
  const write = adapter._bulkDocs
  adapter._bulkDocs = (written, options, done) => {
    if (written.docs.some(({ _id }) => String(_id).startsWith('_design/'))) done(forbidden)
    else if (!isWritable(written.docs)) done(broken)
    else write.call(adapter, written, options, done)
  }
}
