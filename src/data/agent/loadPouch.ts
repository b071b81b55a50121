import type { StoredDocument } from '@/core/StoredDocument'

export type Pouch = PouchDB.Database<StoredDocument>
export type PouchStatic = PouchDB.Static

/** Loads PouchDB from its own file, because it is not needed until the user is known. */
export const loadPouch = async (): Promise<PouchStatic> => (await import('pouchdb-browser')).default
