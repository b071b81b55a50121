import { expect, test } from 'vitest'
import { getVisiblePixelShareForTest } from './getVisiblePixelShareForTest'
import { AppPictures } from './AppPictures'

const images = Object.entries(AppPictures)

test('every image is visible', async () => {
  const shares = await Promise.all(
    images.map(async ([name, url]) => ({ name, share: await getVisiblePixelShareForTest(url) })),
  )
  expect(shares.filter(({ share }) => share < 0.01)).toEqual([])
})

test('a cover has the width that its name contains', async () => {
  for (const [name, url] of images) {
    const width = /Cover(\d+)$/.exec(name)?.[1]
    if (!width) continue
    const image = new Image()
    image.src = url
    await image.decode()
    expect(image.naturalWidth, name).toBe(Number(width))
  }
})

test('the firework animation is visible even if its URL has a query, which restarts it', async () => {
  expect(await getVisiblePixelShareForTest(`${AppPictures.fireworkAnimation}?v=2`)).toBeGreaterThan(0)
})
