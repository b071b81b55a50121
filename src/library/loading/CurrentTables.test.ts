import { afterEach, expect, test, vi } from 'vitest'
import { CurrentTables } from '@/library/loading/CurrentTables'

afterEach(() => vi.useRealTimers())

test('while nobody is there, a page waits only a moment', async () => {
  vi.useFakeTimers()
  const tables = new CurrentTables()
  const early = tables.getSoon({ books: 'id' })
  await vi.advanceTimersByTimeAsync(1000)
  const nobodys = await early
  expect(await nobodys.getTableData('books')).toEqual([])
  vi.useRealTimers()

  tables.open({ name: 'anna', version: 1, schema: { books: 'id' } })
  expect(await tables.getSoon({ books: 'id' })).not.toBe(nobodys)
})
