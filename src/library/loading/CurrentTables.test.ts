import { afterEach, expect, test, vi } from 'vitest'
import { CurrentTables } from '@/library/loading/CurrentTables'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('while nobody is there, a page waits only a moment', async () => {
  const detections = { indexDB: false, filesystem: false, hasTouchEvents: false }
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue(detections)
  vi.useFakeTimers()
  const tables = new CurrentTables()
  const early = tables.getWithTimeout({ books: 'id' })
  await vi.advanceTimersByTimeAsync(1000)
  const nobodys = await early
  expect(await nobodys.getTableData('books')).toEqual([])

  tables.open({ name: 'anna', version: 1, schema: { books: 'id' } })
  expect(await tables.getWithTimeout({ books: 'id' })).not.toBe(nobodys)
})
