/** What every document of the local databases may carry. Times are ms since the epoch. */
export interface StoredDocument {
  _id: string
  _rev?: string
  _deleted?: boolean
  _conflicts?: string[]
  type?: string
  modifiedAt?: number
  changedAt?: number
  /** When it was fetched from the server; only on cached copies. */
  last_update?: number
}
