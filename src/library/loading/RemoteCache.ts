import { getLogger } from '@/core/logging/Logger'
import { CurrentTables } from '@/library/loading/CurrentTables'

type CacheRowId = 'libraryHash' | 'libraryJson' | 'librarySetJson' | 'suggestedBookJson' | 'categoryInfo'

const TABLE = 'library'

const logger = getLogger('PublicationsLoaderRemoteService')

/** Stores large responses of the server on the device. */
export class RemoteCache {
  private readonly tables = new CurrentTables()

  open(serverUrl: string): void {
    // The table `library_admin` is part of the existing databases, but nothing is stored in it.
    const schema = { library_admin: 'id', [TABLE]: 'id' }
    this.tables.open({ name: serverUrl, suffix: 'remoteCache', version: 2, schema })
  }

  /** Returns undefined if the row is missing or cannot be read. */
  async read<Row>(id: CacheRowId): Promise<Row | undefined> {
    try {
      return await (await this.tables.whenOpened()).getById<Row>(id, TABLE)
    } catch (error) {
      logger.error(`The cached ${id} can't be read:`, error)
      return undefined
    }
  }

  /** Saves either all rows or none. Each row gets its id as a property, even if it is an array: that is its key. */
  async save(rows: Partial<Record<CacheRowId, object>>): Promise<void> {
    const rowsWithId = Object.entries(rows).map(([id, row]) =>
      Object.assign(Array.isArray(row) ? [...(row as unknown[])] : { ...row }, { id }),
    )
    await (await this.tables.whenOpened()).savePublications(TABLE, rowsWithId)
  }

  async remove(id: CacheRowId): Promise<void> {
    await (await this.tables.whenOpened()).removeById(TABLE, id)
  }
}
