import { getLogger } from '@/core/logging/Logger'
import { CurrentTables } from '@/library/loading/CurrentTables'

type CacheRowId = 'libraryHash' | 'libraryJson' | 'librarySetJson' | 'suggestedBookJson' | 'categoryInfo'

const TABLE = 'library'

const logger = getLogger('PublicationsLoaderRemoteService')

/** The server's large answers as the device keeps them; what cannot be read counts as missing. */
export class RemoteCache {
  private readonly tables = new CurrentTables()

  open(serverUrl: string): void {
    const schema = { library_admin: 'id', [TABLE]: 'id' }
    this.tables.open({ name: serverUrl, suffix: 'remoteCache', version: 2, schema })
  }

  async read<Row>(id: CacheRowId): Promise<Row | undefined> {
    try {
      return await (await this.tables.whenOpened()).getById<Row>(id, TABLE)
    } catch (error) {
      logger.error(`The cached ${id} can't be read:`, error)
      return undefined
    }
  }

  /** Lists too are stored under their id. All rows are written or none. */
  async save(rows: Partial<Record<CacheRowId, object>>): Promise<void> {
    const entries = Object.entries(rows).map(([id, row]) =>
      Object.assign(Array.isArray(row) ? [...(row as unknown[])] : { ...row }, { id }),
    )
    await (await this.tables.whenOpened()).savePublications(TABLE, entries)
  }

  async remove(id: CacheRowId): Promise<void> {
    await (await this.tables.whenOpened()).removeById(TABLE, id)
  }
}
