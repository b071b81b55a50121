import { getLogger } from '@/core/logging/Logger'
import { crc32 } from '@/data/agent/crc32'
import { IndexedTableStore } from '@/library/loading/IndexedTableStore'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'
import { MemoryTableStore } from '@/library/loading/MemoryTableStore'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

export interface LocalDatabase {
  /** The id of the user, or the URL of the server, to which the tables belong. */
  name: string
  suffix?: string
  version: number
  schema: TableSchema
}

const logger = getLogger('LibraryStoreService')

async function openTables({ name, suffix = '', version, schema }: LocalDatabase): Promise<LocalTableStore> {
  try {
    const { indexDB } = await FeatureDetectorService.getDetections()
    // The names of the databases must stay as they are. Otherwise, the application would not find the stored data.
    if (indexDB) return await IndexedTableStore.open(`pemu${crc32(name)}${suffix}`, version, schema)
  } catch (error) {
    logger.error('IndexedDB cannot be used, so the catalogue is only kept in memory', error)
  }
  return new MemoryTableStore(schema)
}

/** Opens tables in IndexedDB. If the browser does not allow that, the tables are in memory. */
export async function openLocalTables(database: LocalDatabase): Promise<LocalTableStore> {
  const tables = await openTables({ ...database, schema: { ...database.schema, _info: '_id' } })
  // The id of this row is "serverUrl" in all databases, even if the name is a user id.
  void tables.savePublication('_info', { _id: 'serverUrl', value: database.name })
  return tables
}
