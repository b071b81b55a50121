import PouchDB from 'pouchdb-browser'
import { onTestFinished } from 'vitest'
import { AgentDatabase } from '@/data/agent/AgentDatabase'
import { ignoreReplacedRevisions } from '@/data/agent/ignoreReplacedRevisions'
import type { Pouch } from '@/data/agent/loadPouch'

type Options = Partial<ConstructorParameters<typeof AgentDatabase>[0]>

let count = 0

const createName = (): string => `test-${Date.now()}-${count++}`

/** Opens the PouchDB database with this name, or a new one, and deletes it after the test. */
export function openTestPouch(name = createName()): Pouch {
  const pouch: Pouch = ignoreReplacedRevisions(new PouchDB(name, { auto_compaction: true }))
  // Opens the database again, because the test may have closed `pouch`.
  onTestFinished(() => new PouchDB(pouch.name).destroy())
  return pouch
}

/** Opens an empty `user_rw` database of the owner "ann". */
export function openDatabaseForTest(options: Options = {}): AgentDatabase {
  const name = createName()
  return new AgentDatabase({
    customDbName: 'user_rw',
    open: () => openTestPouch(name),
    suffix: '_ann',
    addsSuffix: true,
    server: { open: () => openTestPouch(), maxAge: 120000 },
    ...options,
  })
}
