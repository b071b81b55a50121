import type { StoredDocument } from '@/core/StoredDocument'

export type Pouch = PouchDB.Database<StoredDocument>
export type PouchStatic = PouchDB.Static

/** In a chunk of its own: nobody needs it before there is a user. */
export const loadPouch = async (): Promise<PouchStatic> => (await import('pouchdb-browser')).default
