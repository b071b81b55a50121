/*
 * Builds the context that controller methods receive, with test databases and a mock in place of
 * the real deletion.
 */
import { vi, type Mock } from 'vitest'
import { openDatabaseForTest } from '@/data/agent/openDatabaseForTest'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'

export interface TestDocumentContext extends DocumentContext {
  /**
   * Typed as a mock so that tests can inspect its calls.
   */
  destroyLocalDB: Mock<DocumentContext['destroyLocalDB']>
}

/** Creates empty databases that belong to the user "ann". */
export const createDocumentContextForTest = (): TestDocumentContext => ({
  userRW: openDatabaseForTest(),
  query: openDatabaseForTest({ customDbName: 'query', suffix: '', addsSuffix: false }),
  owner: 'ann',
  destroyLocalDB: vi.fn(async () => undefined),
})
