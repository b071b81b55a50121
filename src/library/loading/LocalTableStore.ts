/** The tables of a database on the device, or tables in memory if the browser does not allow a database. */
export interface LocalTableStore {
  savePublication(table: string, row: object): Promise<void>
  /** Saves either all rows or none. */
  savePublications(table: string, rows: object[]): Promise<void>
  removeById(table: string, key: string): Promise<void>
  /** Deletes all rows except those with the given keys. */
  removeTable(table: string, keysToKeep?: string[]): Promise<void>
  getTableData<Row>(table: string): Promise<Row[]>
  getById<Row>(key: string, table: string): Promise<Row | undefined>
}

/** The field that contains the key of a row, by table name. */
export type TableSchema = Record<string, string>
