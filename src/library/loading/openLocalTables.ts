import { getLogger } from '@/core/logging/Logger'
import { crc32 } from '@/data/agent/crc32'
import { IndexedTableStore } from '@/library/loading/IndexedTableStore'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'
import { MemoryTableStore } from '@/library/loading/MemoryTableStore'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

export interface LocalDatabase {
  /** Whose tables they are: a user id or a server's address. */
  name: string
  suffix?: string
  version: number
  schema: TableSchema
}

const logger = getLogger('LibraryStoreService')

async function openTables({ name, suffix = '', version, schema }: LocalDatabase): Promise<LocalTableStore> {
  try {
    const { indexDB } = await FeatureDetectorService.getDetections()
    if (indexDB) return await IndexedTableStore.open(`pemu${crc32(name)}${suffix}`, version, schema)
  } catch (error) {
    logger.error('The catalogue on the device is kept in memory', error)
  }
  return new MemoryTableStore(schema)
}

/** In memory where the browser refuses to keep anything; nobody needs to know. */
export async function openLocalTables(database: LocalDatabase): Promise<LocalTableStore> {
  const tables = await openTables({ ...database, schema: { ...database.schema, _info: '_id' } })
  void tables.savePublication('_info', { _id: 'serverUrl', value: database.name })
  return tables
}
