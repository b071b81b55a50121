import { expect, test } from 'vitest'
import { AppPictures } from '@/controls/pictures/AppPictures'
import { createStoreForTest } from '@/core/createStoreForTest'
import { replacePlaceholderImages } from '@/reader/view/scroll/paragraph/replacePlaceholderImages'

test('each placeholder is replaced by its image, or by the default image if that cannot be loaded', async () => {
  const placeholder = 'data:image/svg+xml;base64,PHN2Zy8+'
  const store = createStoreForTest({
    BookStore: { actions: { getImagePathByBookId: async (_store, { src }) => src } },
  })
  document.body.innerHTML = `
    <img src="${placeholder}" data-src="${AppPictures.picOpenBook}">
    <img src="${placeholder}" data-src="/server/missing.png">
    <img src="${AppPictures.picGarbage}" data-src="${AppPictures.picOpenBook}">
    <img src="${placeholder}">`
  const getSources = () => [...document.images].map((image) => image.getAttribute('src'))
  await Promise.all([1, 2].map(() => replacePlaceholderImages(document.body, store, 'book')))
  await expect
    .poll(getSources)
    .toEqual([AppPictures.picOpenBook, AppPictures.defaultBookImage, AppPictures.picGarbage, placeholder])
})

test('an image that could not be loaded is requested again by the next call', async () => {
  let path = '/server/missing.png'
  const store = createStoreForTest({
    BookStore: { actions: { getImagePathByBookId: async () => path } },
  })
  document.body.innerHTML = '<img src="data:image/svg+xml;base64,PHN2Zy8+" data-src="chair.webp">'
  const getSource = () => document.images[0]?.getAttribute('src')
  await replacePlaceholderImages(document.body, store, 'book')
  await expect.poll(getSource).toBe(AppPictures.defaultBookImage)
  path = AppPictures.picOpenBook
  await replacePlaceholderImages(document.body, store, 'book')
  expect(getSource()).toBe(AppPictures.picOpenBook)
})
