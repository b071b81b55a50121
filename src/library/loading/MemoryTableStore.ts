import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'

interface MemoryTable {
  keyField: string
  /** JSON by key. Callers get copies, so they cannot change a stored row. */
  rows: Map<string, string>
}

/**
 * Tables in memory. They are used if IndexedDB does not work in the browser, and until the user id is available. Their
 * content is lost when the page closes.
 */
export class MemoryTableStore implements LocalTableStore {
  private readonly tables: Map<string, MemoryTable>

  constructor(schema: TableSchema) {
    this.tables = new Map(
      Object.entries(schema).map(([table, keyField]) => [table, { keyField, rows: new Map() }]),
    )
  }

  savePublication(table: string, row: object): Promise<void> {
    return this.savePublications(table, [row])
  }

  async savePublications(table: string, rows: object[]): Promise<void> {
    const { keyField, rows: storedRows } = this.getTable(table)
    const entries = rows.map((row): [string, string] => {
      const key: unknown = Reflect.get(row, keyField)
      if (key === undefined) {
        throw new Error(`Can't put data in table ${table} because did not find ${keyField} in data`)
      }
      return [String(key), JSON.stringify(row)]
    })
    entries.forEach(([key, text]) => storedRows.set(key, text))
  }

  async removeById(table: string, key: string): Promise<void> {
    this.getTable(table).rows.delete(key)
  }

  async removeTable(table: string, keysToKeep: string[] = []): Promise<void> {
    const { rows } = this.getTable(table)
    const deletedKeys = [...rows.keys()].filter((key) => !keysToKeep.includes(key))
    deletedKeys.forEach((key) => rows.delete(key))
  }

  async getTableData<Row>(table: string): Promise<Row[]> {
    return Array.from(this.getTable(table).rows.values(), (text) => JSON.parse(text) as Row)
  }

  async getById<Row>(key: string, table: string): Promise<Row | undefined> {
    const text = this.getTable(table).rows.get(key)
    return text === undefined ? undefined : (JSON.parse(text) as Row)
  }

  private getTable(name: string): MemoryTable {
    const table = this.tables.get(name)
    if (!table) throw new Error(`The table "${name}" does not exist`)
    return table
  }
}
