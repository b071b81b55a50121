import { chunk } from 'es-toolkit'
import type { StoredDocument } from '@/core/StoredDocument'
import { isConflict, isNotFound, type AgentFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { addIdSuffix, removeIdSuffix } from '@/data/agent/idSuffix'
import type { Pouch } from '@/data/agent/loadPouch'
import { readThroughCache, type ServerDatabase } from '@/data/agent/readThroughCache'
import { documentPrefixes } from '@/data/documents/documentIds'

export interface WriteResult {
  ok: boolean
  id: string
  rev: string
}

export interface AllDocsOptions {
  key?: string
  keys?: string[]
  startkey?: string
  endkey?: string
  include_docs?: boolean
}

export interface DocumentRow<T> {
  id?: string
  key: string
  doc?: T | null
  value?: { rev: string; deleted?: boolean }
  error?: string
}

interface DocumentRows<T> {
  rows: DocumentRow<T>[]
  /** Like `offset`, this is -1 in databases whose ids have a suffix. The application uses neither. */
  total_rows: number
  offset: number
}

interface Options {
  /** The short name, such as "user_rw": without the prefix, and without "_guest". */
  customDbName: string
  open: () => Pouch
  /** Rejects if the database now belongs to another owner. Called when the database has to be opened again. */
  checkOwner?: (pouch: Pouch) => Promise<void>
  /** The ending of the stored ids, such as "_ann". Callers pass and receive ids without it. */
  suffix?: string
  /** Whether `put` adds the suffix to the id. Copies of server documents do not need this: their ids are complete. */
  addsSuffix?: boolean
  /** Called with the stored id after each `put`. */
  onPut?: (storedId: string) => void
  /** The largest number of keys in one query. Only the databases on phones have such a limit. */
  maxKeys?: number
  server: ServerDatabase
}

type Operation<T> = (pouch: Pouch) => Promise<T>

/** PouchDB reports "database is closed" if `reopen` has closed the connection during the operation. */
const isClosedError = (error: unknown): boolean =>
  error instanceof Error && (error.name === 'InvalidStateError' || error.message === 'database is closed')

/**
 * A database on the device. It adds the suffix to the ids that it stores, and removes it from those that it returns.
 */
export class AgentDatabase {
  readonly customDbName: string
  pouch: Pouch
  /** Called when the database was opened again. A running replication must then start again on the new connection. */
  onReopen?: () => void
  private readonly suffix: string

  constructor(private readonly options: Options) {
    this.customDbName = options.customDbName
    this.suffix = options.suffix ?? ''
    this.pouch = options.open()
  }

  get name(): string {
    return this.pouch.name
  }

  /**
   * Adds the suffix, except to the id of the recent books: it already contains the owner, and is stored unchanged.
   */
  toStoredId(id: string): string {
    return id.startsWith(`${documentPrefixes.recentBook}-`) ? id : addIdSuffix(id, this.suffix)
  }

  /**
   * Runs an operation, and repeats it if the browser had closed the database. An error gets the name of the operation
   * and the id of the document. It must not contain the arguments, because they can include what the user wrote.
   */
  private async runOperation<T>(fnName: string, id: string | undefined, operation: Operation<T>): Promise<T> {
    const usedPouch = this.pouch
    try {
      return await operation(usedPouch).catch(async (error) => {
        if (!isClosedError(error)) throw error
        if (this.pouch === usedPouch) await this.reopen()
        return operation(this.pouch)
      })
    } catch (error) {
      throw Object.assign(error as Error, { fnName, id })
    }
  }

  /**
   * Opens the database again. The browser closes it permanently after a write for which there was no space, or to free
   * the storage of a page in the background. The old object must be closed first: otherwise, PouchDB would use its
   * closed connection for the new one, too.
   */
  private async reopen(): Promise<void> {
    await this.pouch.close().catch(() => undefined)
    const pouch = this.options.open()
    await this.options.checkOwner?.(pouch)
    this.pouch = pouch
    this.onReopen?.()
  }

  async get<T extends StoredDocument>(id: string): Promise<T> {
    const load = (storedId: string) => this.runOperation('get', id, (pouch) => pouch.get<T>(storedId))
    const storedId = this.toStoredId(id)
    try {
      const document = await load(storedId)
      return { ...document, _id: removeIdSuffix(document._id, this.suffix) }
    } catch (error) {
      // Old documents were stored without a suffix.
      if (storedId !== id && isNotFound(error)) return load(id)
      throw error
    }
  }

  /** Saves a document. Its `_id` is changed to the stored id, also in the caller's object. */
  async put(document: StoredDocument): Promise<WriteResult> {
    const save = async (savedDocument: StoredDocument) => {
      const result = await this.runOperation('put', savedDocument._id, (pouch) => pouch.put(savedDocument))
      this.options.onPut?.(result.id)
      return result
    }
    if (!this.options.addsSuffix) return save(document)
    const id = removeIdSuffix(document._id, this.suffix)
    document._id = this.toStoredId(id)
    const result = await save(document).catch((error) => {
      // `get` may have found the document under the id without the suffix. Its revision does not exist under the new
      // id, so it is saved there without one.
      if (!isConflict(error) || !document._rev) throw error
      const { _rev, ...withoutRevision } = document
      return save(withoutRevision)
    })
    if (document._deleted) await this.deleteDocumentByExactId(id)
    return { ...result, id }
  }

  /** Deletes an old document that was stored without the suffix. Otherwise `get` would still find it. */
  private async deleteDocumentByExactId(id: string): Promise<void> {
    await this.runOperation('remove', id, async (pouch) => pouch.remove(await pouch.get(id))).catch(
      (error) => {
        if (!isNotFound(error)) throw error
      },
    )
  }

  post(document: StoredDocument): Promise<WriteResult> {
    return this.runOperation('post', document._id, (pouch) => pouch.post(document))
  }

  bulkDocs(
    documents: StoredDocument[],
    options: { new_edits?: boolean } = {},
  ): Promise<(WriteResult | AgentFailure)[]> {
    return this.runOperation('bulkDocs', undefined, async (pouch) => {
      const results = await pouch.bulkDocs(documents, options)
      return results as (WriteResult | AgentFailure)[]
    })
  }

  /** `startkey` and `endkey` are compared with the stored ids. They find documents with and without the suffix. */
  async allDocs<T extends StoredDocument>(options: AllDocsOptions = {}): Promise<DocumentRows<T>> {
    const { keys, key } = options
    const { maxKeys } = this.options
    if (keys && maxKeys && keys.length > maxKeys) {
      const queries = chunk(keys, maxKeys).map((part) => this.allDocs<T>({ ...options, keys: part }))
      const results = await Promise.all(queries)
      return { total_rows: -1, offset: -1, ...results[0], rows: results.flatMap(({ rows }) => rows) }
    }
    const storedOptions = {
      ...options,
      ...(keys && { keys: keys.map((each) => this.toStoredId(each)) }),
      ...(key !== undefined && { key: this.toStoredId(key) }),
    }
    const result = await this.runOperation('allDocs', key, async (pouch) => {
      return (await pouch.allDocs(storedOptions)) as unknown as DocumentRows<T>
    })
    if (!this.suffix) return result
    return { rows: result.rows.map((row) => this.removeRowSuffix(row)), total_rows: -1, offset: -1 }
  }

  private removeRowSuffix<T extends StoredDocument>(row: DocumentRow<T>): DocumentRow<T> {
    const { id, doc } = row
    return {
      ...row,
      key: removeIdSuffix(row.key, this.suffix),
      ...(id !== undefined && { id: removeIdSuffix(id, this.suffix) }),
      ...(doc && { doc: { ...doc, _id: removeIdSuffix(doc._id, this.suffix) } }),
    }
  }

  info(): Promise<PouchDB.Core.DatabaseInfo> {
    return this.runOperation('info', undefined, (pouch) => pouch.info())
  }

  async getAll<T extends StoredDocument>(options: AllDocsOptions = {}): Promise<T[]> {
    return AgentTools.pouch.extractDocs(await this.allDocs<T>({ ...options, include_docs: true }))
  }

  getByKeys<T extends StoredDocument>(keys: string[]): Promise<T[]> {
    return this.getAll<T>({ keys })
  }

  getAllByPrefix<T extends StoredDocument>(prefix: string): Promise<T[]> {
    return this.getAll<T>({ startkey: prefix, endkey: `${prefix}\uffff` })
  }

  /** Unlike `get`, this and the following functions load missing and old documents from the document server. */
  async byId<T extends StoredDocument>(id: string): Promise<T | null> {
    return (await this.byIds<T>([id]))[0] ?? null
  }

  byIds<T extends StoredDocument>(keys: string[]): Promise<T[]> {
    return readThroughCache<T>(this, this.options.server, { keys })
  }

  byPrefix<T extends StoredDocument>(prefix: string, force?: boolean): Promise<T[]> {
    return readThroughCache<T>(this, this.options.server, { prefix, force })
  }

  /**
   * Returns all documents on the device that have the prefix, if there are as many as keys. Otherwise, returns those
   * that the server's view lists for the keys.
   */
  byView<T extends StoredDocument>(
    prefix: string,
    view: string,
    keys: string[],
    force?: boolean,
  ): Promise<T[]> {
    return readThroughCache<T>(this, this.options.server, { prefix, view, keys, force })
  }
}
