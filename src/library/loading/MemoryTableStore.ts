import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'

interface MemoryTable {
  keyField: string
  /** Texts, so that nobody changes a stored row. */
  rows: Map<string, string>
}

/** The same tables where the browser keeps nothing: empty at every start. */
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
    const { keyField, rows: stored } = this.getTable(table)
    const entries = rows.map((row): [string, string] => {
      const key: unknown = Reflect.get(row, keyField)
      if (key === undefined) {
        throw new Error(`Can't put data in table ${table} because did not find ${keyField} in data`)
      }
      return [String(key), JSON.stringify(row)]
    })
    entries.forEach(([key, text]) => stored.set(key, text))
  }

  async removeById(table: string, key: string): Promise<void> {
    this.getTable(table).rows.delete(key)
  }

  async removeTable(table: string, keysToKeep: string[] = []): Promise<void> {
    const { rows } = this.getTable(table)
    const dropped = [...rows.keys()].filter((key) => !keysToKeep.includes(key))
    dropped.forEach((key) => rows.delete(key))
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
    if (!table) throw new Error(`There is no table ${name}`)
    return table
  }
}
