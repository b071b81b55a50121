import { vi, type Mock } from 'vitest'
import { openDatabaseForTest } from '@/data/agent/openDatabaseForTest'
import type { DocumentPlace } from '@/data/controllers/OfflineHandler'

export interface TestPlace extends DocumentPlace {
  destroyLocalDB: Mock<DocumentPlace['destroyLocalDB']>
}

/** The documents of the owner "ann", for tests of the controllers. */
export const openPlaceForTest = (): TestPlace => ({
  userRW: openDatabaseForTest(),
  query: openDatabaseForTest({ customDbName: 'query', suffix: '', addsSuffix: false }),
  owner: 'ann',
  destroyLocalDB: vi.fn(async () => undefined),
})
