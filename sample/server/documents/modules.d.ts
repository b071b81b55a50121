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
