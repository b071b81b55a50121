/** The fields that any document in the databases on the device can have. Times are in ms since 1970. */
export interface StoredDocument {
  _id: string
  _rev?: string
  _deleted?: boolean
  _conflicts?: string[]
  type?: string
  modifiedAt?: number
  /** The same as `modifiedAt`, in documents with the user's activity. */
  changedAt?: number
  /** When the document was fetched from the server. Only cached copies have it. */
  last_update?: number
}
