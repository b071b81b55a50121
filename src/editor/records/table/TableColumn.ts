export interface TableColumn {
  label: string
  /** What the server sorts by; a column without one is not sorted. */
  sortKey?: string
  /** In px; `share` says how the room beyond that is divided. */
  minWidth: number
  share?: number
}

export interface Sorting {
  category: string
  direction: 'asc' | 'desc'
}
