import { afterEach, expect, test, vi } from 'vitest'
import { CurrentTables } from '@/library/loading/CurrentTables'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('if no tables are opened within a second, callers get empty ones', async () => {
  const detections = { indexDB: false, filesystem: false, hasTouchEvents: false }
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue(detections)
  vi.useFakeTimers()
  const tables = new CurrentTables()
  const request = tables.getWithTimeout({ books: 'id' })
  await vi.advanceTimersByTimeAsync(1000)
  const emptyTables = await request
  expect(await emptyTables.getTableData('books')).toEqual([])

  tables.open({ name: 'anna', version: 1, schema: { books: 'id' } })
  expect(await tables.getWithTimeout({ books: 'id' })).not.toBe(emptyTables)
})
