import PouchDB from 'pouchdb-browser'
import { onTestFinished } from 'vitest'
import { AgentDatabase } from '@/data/agent/AgentDatabase'
import { ignoreReplacedRevisions } from '@/data/agent/ignoreReplacedRevisions'
import type { Pouch } from '@/data/agent/loadPouch'

type Options = Partial<ConstructorParameters<typeof AgentDatabase>[0]>

let count = 0

/** A bare database that goes with the test. */
export function openTestPouch(): Pouch {
  const pouch: Pouch = ignoreReplacedRevisions(
    new PouchDB(`test-${Date.now()}-${count++}`, { auto_compaction: true }),
  )
  // Its own handle may have been closed.
  onTestFinished(() => new PouchDB(pouch.name).destroy())
  return pouch
}

/** The own documents of the owner "ann", for tests of what reads and writes them. */
export function openDatabaseForTest(options: Options = {}): AgentDatabase {
  const pouch = openTestPouch()
  return new AgentDatabase({
    customDbName: 'user_rw',
    open: () => pouch,
    suffix: '_ann',
    addsSuffix: true,
    server: { open: openTestPouch, maxAge: 120000 },
    ...options,
  })
}
