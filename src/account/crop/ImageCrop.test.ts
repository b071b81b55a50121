import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import ImageCrop from '@/account/crop/ImageCrop.vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'

async function openTransparentImage() {
  const canvas = new OffscreenCanvas(400, 400)
  // Without a context, the browser cannot convert the canvas.
  canvas.getContext('2d')
  const imageBlob = await canvas.convertToBlob({ type: 'image/png' })
  const onImageCropEvent = vi.fn()
  const props = { imageBlob, onImageCropEvent }
  await mountForTest(ImageCrop, { store: createStoreForTest({}), props })
  await expect.poll(() => onImageCropEvent.mock.calls.length).toBe(1)
  const readCroppedImage = () => createImageBitmap(onImageCropEvent.mock.lastCall?.[0].data.imageBlob)
  return { onImageCropEvent, readCroppedImage }
}

test('transparent areas become white in the cropped image', async () => {
  const { readCroppedImage } = await openTransparentImage()
  const image = await readCroppedImage()
  const context = new OffscreenCanvas(image.width, image.height).getContext('2d')
  context?.drawImage(image, 0, 0)
  expect([...(context?.getImageData(20, 20, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255])
})

test('the minus and arrow keys shrink and move the crop frame, which stays inside the image', async () => {
  const { onImageCropEvent, readCroppedImage } = await openTransparentImage()
  const { width } = await readCroppedImage()
  const getLeft = () => document.querySelector('.cropper-crop-box')!.getBoundingClientRect().left
  const initialLeft = getLeft()
  await userEvent.keyboard('{Tab}---')
  await expect.poll(() => onImageCropEvent.mock.calls.length).toBe(4)
  expect((await readCroppedImage()).width).toBeLessThan(width)
  expect(getLeft()).toBeGreaterThan(initialLeft)
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}')
  expect(getLeft()).toBeCloseTo(initialLeft)
})
