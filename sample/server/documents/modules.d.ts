/**
 * Describes untyped packages to the compiler and has no effect at run time, so a wrong signature
 * here shows up only when the code runs. Imports have to stay inside the `declare module` blocks:
 * one at the top level would turn this file into a module, and the blocks would then extend
 * existing types instead of declaring them.
 */
declare module 'express-pouchdb' {
  import type { IncomingMessage, ServerResponse } from 'node:http'

  interface PouchApplication {
    (request: IncomingMessage, response: ServerResponse, next: (error?: unknown) => void): void
    setPouchDB(pouch: new (name?: string) => PouchDB.Database): Promise<void>
  }
  export default function expressPouchDB(options: {
    mode: 'minimumForPouchDB'
    overrideMode?: { exclude: string[] }
  }): PouchApplication
}

declare module 'pouchdb-adapter-leveldb' {
  const plugin: PouchDB.Plugin
  export default plugin
}

declare module 'pouchdb-adapter-memory' {
  const plugin: PouchDB.Plugin
  export default plugin
}

declare module 'leveldown' {
  // Success means that `error` is missing, which the test of idle databases relies on.
  export type Done = (error?: unknown, ...results: unknown[]) => void

  export interface LevelIterator {
    next: (done: Done) => void
    end: (done: Done) => void
  }

  export interface LevelDown {
    open: (options: object, done: Done) => void
    close: (done: Done) => void
    get: (key: unknown, options: object, done: Done) => void
    batch: (operations: object[], options: object, done: Done) => void
    iterator: (options: object) => LevelIterator
  }

  const leveldown: ((folder: string) => LevelDown) & { destroy: (folder: string, done: Done) => void }
  export default leveldown
}

/**
 * Merges with PouchDB's own types, so that `createDatabases` can pass `autoClosingLevel` as `db`.
 */
declare namespace PouchDB.Configuration {
  interface LocalDatabaseConfiguration {
    /** Replaces the storage that the adapter uses, such as `leveldown`. */
    db?: unknown
  }
}
