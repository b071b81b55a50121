/** Named tables of one database on the device. */
export interface LocalTableStore {
  savePublication(table: string, row: object): Promise<void>
  /** All or none. */
  savePublications(table: string, rows: object[]): Promise<void>
  removeById(table: string, key: string): Promise<void>
  /** Empties the table, except for the rows to keep. */
  removeTable(table: string, keysToKeep?: string[]): Promise<void>
  getTableData<Row>(table: string): Promise<Row[]>
  getById<Row>(key: string, table: string): Promise<Row | undefined>
}

/** From the name of each table to the field that is its key. */
export type TableSchema = Record<string, string>
