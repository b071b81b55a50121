import { expect, test, vi } from 'vitest'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

test('in a private window of Safari, files and databases count as unsupported', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Version/17.0 Safari/605.1.15')
  vi.spyOn(navigator.storage, 'estimate').mockResolvedValue({ quota: 1_000_000_000 })
  const detections = FeatureDetectorService.getDetections()
  await FeatureDetectorService.init()
  expect(await detections).toMatchObject({ filesystem: false, indexDB: false })
  expect(await FeatureDetectorService.filesystem()).toBe(true)
})

test.each([
  ['a normal window', true],
  ['a private window', false],
])('in %s of Safari 16, the database is supported: %s', async (_title, indexDB) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Version/16.0 Safari/605.1.15')
  Object.defineProperty(navigator.storage, 'estimate', { value: undefined })
  if (!indexDB) {
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
      throw new DOMException('Error preparing Blob/File data')
    })
  }
  // The service tests the browser only once, so a new copy of the module is needed.
  const path = `/src/platform/FeatureDetectorService.ts?${indexDB}`
  const fresh = (await import(/* @vite-ignore */ path)) as {
    FeatureDetectorService: typeof FeatureDetectorService
  }
  await fresh.FeatureDetectorService.init()
  expect(await fresh.FeatureDetectorService.getDetections()).toMatchObject({ indexDB })
})
