import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import ImageCrop from '@/account/crop/ImageCrop.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

async function openCropping() {
  const empty = new OffscreenCanvas(400, 400)
  empty.getContext('2d')
  const transparent = await empty.convertToBlob({ type: 'image/png' })
  const onImageCropEvent = vi.fn()
  const props = { imageBlob: transparent, onImageCropEvent }
  await mountForTest(ImageCrop, { store: createStoreForTest({}), props })
  await expect.poll(() => onImageCropEvent.mock.calls.length).toBe(1)
  const readPhoto = () => createImageBitmap(onImageCropEvent.mock.lastCall?.[0].data.imageBlob)
  return { onImageCropEvent, readPhoto }
}

test('what is transparent becomes white', async () => {
  const { readPhoto } = await openCropping()
  const photo = await readPhoto()
  const drawn = new OffscreenCanvas(photo.width, photo.height).getContext('2d')
  drawn?.drawImage(photo, 0, 0)
  expect([...(drawn?.getImageData(20, 20, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255])
})

test('the frame is made smaller and moved by key, and stays inside the picture', async () => {
  const { onImageCropEvent, readPhoto } = await openCropping()
  const { width } = await readPhoto()
  const getLeft = () => document.querySelector('.cropper-crop-box')!.getBoundingClientRect().left
  const first = getLeft()
  await userEvent.keyboard('{Tab}---')
  await expect.poll(() => onImageCropEvent.mock.calls.length).toBe(4)
  expect((await readPhoto()).width).toBeLessThan(width)
  expect(getLeft()).toBeGreaterThan(first)
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}')
  expect(getLeft()).toBeCloseTo(first)
})
