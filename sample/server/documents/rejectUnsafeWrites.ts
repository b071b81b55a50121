import { countBy, isPlainObject } from 'es-toolkit'

interface SentDocument {
  _id?: string
  _rev?: string
  _revisions?: { start?: unknown; ids?: unknown }
  _rev_tree?: unknown
  _attachments?: Record<string, { stub?: unknown; data?: unknown }>
}
interface Write {
  docs: SentDocument[]
}
type Done = (error: object | null, results?: object[]) => void

/** PouchDB passes every write to this function: single ones, lists, copies and replicated documents. */
interface WritableAdapter {
  _bulkDocs: (write: Write, options: object, done: Done) => void
}

const designDocumentError = {
  error: true,
  status: 403,
  name: 'forbidden',
  message: 'Users may not store design documents.',
}
const invalidDocumentError = { error: true, status: 400, name: 'bad_request', message: 'Invalid document.' }

/**
 * The limit for the revisions of a document, which is also what devices keep. The time for merging them grows with the
 * square of their number.
 */
const maxRevisions = 1000
/**
 * The limit for versions of one document in one request. The time for merging them grows with the cube of their number.
 */
const maxVersions = 100

/** From 2 ** 53 on, a number cannot be increased by 1. This limit leaves enough room for all later revisions. */
const isRevisionNumber = (value: unknown): boolean => Number.isInteger(value) && Number(value) <= 2 ** 50

const isRevisionHistory = ({ start, ids }: { start?: unknown; ids?: unknown }): boolean =>
  isRevisionNumber(start) &&
  Array.isArray(ids) &&
  ids.length > 0 &&
  ids.length <= Math.min(Number(start), maxRevisions) &&
  ids.every((id) => typeof id === 'string')

const isAttachment = ({ stub, data }: { stub?: unknown; data?: unknown }): boolean =>
  Boolean(stub) || typeof data === 'string' || Buffer.isBuffer(data)

/** Checks the fields that PouchDB does not check. Invalid values crash the server when they are stored or read. */
const isValidDocument = ({ _rev, _revisions, _rev_tree, _attachments }: SentDocument): boolean =>
  // PouchDB builds the revision tree itself, but would use one that a client has sent.
  _rev_tree === undefined &&
  (_rev === undefined || isRevisionNumber(parseInt(_rev))) &&
  (_revisions === undefined || (isPlainObject(_revisions) && isRevisionHistory(_revisions))) &&
  Object.values(_attachments ?? {}).every((entry) => isPlainObject(entry) && isAttachment(entry))

const areValidDocuments = (docs: SentDocument[]): boolean =>
  docs.every(isValidDocument) &&
  Object.values(countBy(docs, ({ _id }) => String(_id))).every((versions) => versions <= maxVersions)

/** Rejects invalid documents and design documents. The latter contain functions, which would run on the server. */
export function rejectUnsafeWrites(database: PouchDB.Database): void {
  const adapter = database as unknown as WritableAdapter
  const writeDocuments = adapter._bulkDocs
  adapter._bulkDocs = (write, options, done) => {
    if (write.docs.some(({ _id }) => String(_id).startsWith('_design/'))) done(designDocumentError)
    else if (!areValidDocuments(write.docs)) done(invalidDocumentError)
    else writeDocuments.call(adapter, write, options, done)
  }
}
