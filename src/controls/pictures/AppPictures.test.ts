import { expect, test } from 'vitest'
import { getVisiblePixelShareForTest } from './getVisiblePixelShareForTest'
import { AppPictures } from './AppPictures'

const pictures = Object.entries(AppPictures)

test('every picture draws something', async () => {
  const shares = await Promise.all(
    pictures.map(async ([name, address]) => ({ name, share: await getVisiblePixelShareForTest(address) })),
  )
  expect(shares.filter(({ share }) => share < 0.01)).toEqual([])
})

test('a cover has the width that its name tells', async () => {
  for (const [name, address] of pictures) {
    const width = /Cover(\d+)$/.exec(name)?.[1]
    if (!width) continue
    const picture = new Image()
    picture.src = address
    await picture.decode()
    expect(picture.naturalWidth, name).toBe(Number(width))
  }
})

test('pictures are files, so that a query can start the firework again', async () => {
  expect(await getVisiblePixelShareForTest(`${AppPictures.fireworkAnimation}?v=2`)).toBeGreaterThan(0)
})
