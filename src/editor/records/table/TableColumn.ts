export interface TableColumn {
  label: string
  /** The field by which the server sorts. A column without it cannot be sorted. */
  sortKey?: string
  /** In px. */
  minWidth: number
  /** The column's share of the remaining width, relative to the other columns. */
  share?: number
}

export interface Sorting {
  sortKey: string
  direction: 'asc' | 'desc'
}
