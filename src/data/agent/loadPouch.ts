export type Pouch = PouchDB.Database
export type PouchStatic = PouchDB.Static

/** In a chunk of its own: nobody needs it before there is a user. */
export const loadPouch = async (): Promise<PouchStatic> => (await import('pouchdb-browser')).default
