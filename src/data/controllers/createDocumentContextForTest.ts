import { vi, type Mock } from 'vitest'
import { openDatabaseForTest } from '@/data/agent/openDatabaseForTest'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'

export interface TestDocumentContext extends DocumentContext {
  destroyLocalDB: Mock<DocumentContext['destroyLocalDB']>
}

/** The documents of the owner "ann", for tests of the controllers. */
export const createDocumentContextForTest = (): TestDocumentContext => ({
  userRW: openDatabaseForTest(),
  query: openDatabaseForTest({ customDbName: 'query', suffix: '', addsSuffix: false }),
  owner: 'ann',
  destroyLocalDB: vi.fn(async () => undefined),
})
