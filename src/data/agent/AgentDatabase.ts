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
  total_rows: number
  offset: number
}

interface Options {
  /** The short name, without prefix and guest ending. */
  customDbName: string
  open: () => Pouch
  /** Refuses a handle that no longer leads to the database it was made for. */
  checkOwner?: (pouch: Pouch) => Promise<void>
  /** What every stored id ends in; callers neither see nor give it. */
  suffix?: string
  addsSuffix?: boolean
  /** Hears of each document that was put, by its stored id. */
  onPut?: (storedId: string) => void
  /** The phone's database cannot answer more keys at once. */
  maxKeys?: number
  server: ServerDatabase
}

type Operation<T> = (pouch: Pouch) => Promise<T>

/** The second text is that of a handle which was given up meanwhile. */
const isHandleDead = (error: unknown): boolean =>
  error instanceof Error && (error.name === 'InvalidStateError' || error.message === 'database is closed')

/** One local database. Ids go in and come out without the suffix that the stored ones end in. */
export class AgentDatabase {
  readonly customDbName: string
  pouch: Pouch
  private readonly suffix: string

  constructor(private readonly options: Options) {
    this.customDbName = options.customDbName
    this.suffix = options.suffix ?? ''
    this.pouch = options.open()
  }

  get name(): string {
    return this.pouch.name
  }

  /** The id of the recent books names the owner itself, and has always been stored as it is. */
  toStoredId(id: string): string {
    return id.startsWith(`${documentPrefixes.recentBook}-`) ? id : addIdSuffix(id, this.suffix)
  }

  /** What failed says which operation on which document it was, and no more: arguments hold what users wrote. */
  private async run<T>(fnName: string, id: string | undefined, operation: Operation<T>): Promise<T> {
    const used = this.pouch
    try {
      return await operation(used).catch(async (error) => {
        if (!isHandleDead(error)) throw error
        if (this.pouch === used) await this.reopen()
        return operation(this.pouch)
      })
    } catch (error) {
      throw Object.assign(error as Error, { fnName, id })
    }
  }

  /**
   * The browser closes a database for good after a write that found no space, or when it takes back the storage of a
   * page in the background. New handles would share the dead connection until one of them is closed.
   */
  private async reopen(): Promise<void> {
    await this.pouch.close().catch(() => undefined)
    const pouch = this.options.open()
    await this.options.checkOwner?.(pouch)
    this.pouch = pouch
  }

  async get<T extends StoredDocument>(id: string): Promise<T> {
    const read = (storedId: string) => this.run('get', id, (pouch) => pouch.get<T>(storedId))
    const storedId = this.toStoredId(id)
    try {
      const document = await read(storedId)
      return { ...document, _id: removeIdSuffix(document._id, this.suffix) }
    } catch (error) {
      // Documents from before there were suffixes.
      if (storedId !== id && isNotFound(error)) return read(id)
      throw error
    }
  }

  /** The caller's document keeps the stored id. */
  async put(document: StoredDocument): Promise<WriteResult> {
    const write = async (written: StoredDocument) => {
      const result = await this.run('put', written._id, (pouch) => pouch.put(written))
      this.options.onPut?.(result.id)
      return result
    }
    if (!this.options.addsSuffix) return write(document)
    const id = removeIdSuffix(document._id, this.suffix)
    document._id = this.toStoredId(id)
    const result = await write(document).catch((error) => {
      // A document that was found without the suffix brings the revision of another one.
      if (!isConflict(error) || !document._rev) throw error
      const { _rev, ...withoutRevision } = document
      return write(withoutRevision)
    })
    if (document._deleted) await this.removeUnsuffixed(id)
    return { ...result, id }
  }

  /** Else the old document would be found in place of the removed one. */
  private async removeUnsuffixed(id: string): Promise<void> {
    await this.run('remove', id, async (pouch) => pouch.remove(await pouch.get(id))).catch((error) => {
      if (!isNotFound(error)) throw error
    })
  }

  post(document: StoredDocument): Promise<WriteResult> {
    return this.run('post', document._id, (pouch) => pouch.post(document))
  }

  bulkDocs(
    documents: StoredDocument[],
    options: { new_edits?: boolean } = {},
  ): Promise<(WriteResult | AgentFailure)[]> {
    return this.run('bulkDocs', undefined, async (pouch) => {
      const results = await pouch.bulkDocs(documents, options)
      return results as (WriteResult | AgentFailure)[]
    })
  }

  /** Ranges run over the stored ids, so they find documents with and without the suffix. */
  async allDocs<T extends StoredDocument>(options: AllDocsOptions = {}): Promise<DocumentRows<T>> {
    const { keys, key } = options
    const { maxKeys } = this.options
    if (keys && maxKeys && keys.length > maxKeys) {
      const parts = chunk(keys, maxKeys).map((part) => this.allDocs<T>({ ...options, keys: part }))
      const results = await Promise.all(parts)
      return { total_rows: -1, offset: -1, ...results[0], rows: results.flatMap(({ rows }) => rows) }
    }
    const stored = {
      ...options,
      ...(keys && { keys: keys.map((each) => this.toStoredId(each)) }),
      ...(key !== undefined && { key: this.toStoredId(key) }),
    }
    const result = await this.run('allDocs', key, async (pouch) => {
      return (await pouch.allDocs(stored)) as unknown as DocumentRows<T>
    })
    if (!this.suffix) return result
    return { rows: result.rows.map((row) => this.withoutSuffix(row)), total_rows: -1, offset: -1 }
  }

  private withoutSuffix<T extends StoredDocument>(row: DocumentRow<T>): DocumentRow<T> {
    const { id, doc } = row
    return {
      ...row,
      key: removeIdSuffix(row.key, this.suffix),
      ...(id !== undefined && { id: removeIdSuffix(id, this.suffix) }),
      ...(doc && { doc: { ...doc, _id: removeIdSuffix(doc._id, this.suffix) } }),
    }
  }

  info(): Promise<PouchDB.Core.DatabaseInfo> {
    return this.run('info', undefined, (pouch) => pouch.info())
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

  async byId<T extends StoredDocument>(id: string): Promise<T | null> {
    return (await this.byIds<T>([id]))[0] ?? null
  }

  byIds<T extends StoredDocument>(keys: string[]): Promise<T[]> {
    return readThroughCache<T>(this, this.options.server, { keys })
  }

  byPrefix<T extends StoredDocument>(prefix: string, force?: boolean): Promise<T[]> {
    return readThroughCache<T>(this, this.options.server, { prefix, force })
  }

  /** On the device the documents of the prefix, on the server those that the view lists for the keys. */
  byView<T extends StoredDocument>(
    prefix: string,
    view: string,
    keys: string[],
    force?: boolean,
  ): Promise<T[]> {
    return readThroughCache<T>(this, this.options.server, { prefix, view, keys, force })
  }
}
