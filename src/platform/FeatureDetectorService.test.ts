import { expect, test, vi } from 'vitest'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

test('a private window counts as one without stores', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Version/17.0 Safari/605.1.15')
  vi.spyOn(navigator.storage, 'estimate').mockResolvedValue({ quota: 1_000_000_000 })
  const detections = FeatureDetectorService.getDetections()
  await FeatureDetectorService.init()
  expect(await detections).toMatchObject({ filesystem: false, indexDB: false })
  expect(await FeatureDetectorService.filesystem()).toBe(true)
})

test.each([
  ['an ordinary window of an old Safari keeps notes', true],
  ['a private one, which stores no files, does not', false],
])('%s', async (_, indexDB) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Version/16.0 Safari/605.1.15')
  Object.defineProperty(navigator.storage, 'estimate', { value: undefined })
  if (!indexDB) {
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
      throw new DOMException('Error preparing Blob/File data')
    })
  }
  // It looks once for each page load.
  const path = `/src/platform/FeatureDetectorService.ts?${indexDB}`
  const fresh = (await import(/* @vite-ignore */ path)) as {
    FeatureDetectorService: typeof FeatureDetectorService
  }
  await fresh.FeatureDetectorService.init()
  expect(await fresh.FeatureDetectorService.getDetections()).toMatchObject({ indexDB })
})
