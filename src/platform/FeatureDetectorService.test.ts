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
