import { expect, test, vi } from 'vitest'
import ImageCrop from '@/account/crop/ImageCrop.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

test('what is transparent becomes white', async () => {
  const empty = new OffscreenCanvas(40, 40)
  empty.getContext('2d')
  const transparent = await empty.convertToBlob({ type: 'image/png' })
  const onImageCropEvent = vi.fn()
  const props = { imageBlob: transparent, onImageCropEvent }
  await mountForTest(ImageCrop, { store: createStoreForTest({}), props })
  await expect.poll(() => onImageCropEvent.mock.calls.length).toBeGreaterThan(0)
  const photo = await createImageBitmap(onImageCropEvent.mock.lastCall?.[0].data.imageBlob)
  const drawn = new OffscreenCanvas(photo.width, photo.height).getContext('2d')
  drawn?.drawImage(photo, 0, 0)
  expect([...(drawn?.getImageData(20, 20, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255])
})
