import sharp from 'sharp'
import { coverPixels } from '@/core/constants/files/CoverSizes'
import type { PublicationFile } from './Publication'
import { createStoredFile } from './createStoredFile'
import type { BookImage } from './Work'

/** Returns the cover in every size, as WebP and as PNG for browsers without WebP. */
export async function createCoverFiles(png: Buffer): Promise<PublicationFile[]> {
  const covers = Object.values(coverPixels).map(async (size) => {
    const [width, height] = size.split('x').map(Number)
    const cover = sharp(png).resize({ width, height, fit: 'fill' })
    const [webpCover, pngCover] = await Promise.all([
      cover.clone().webp({ quality: 85 }).toBuffer(),
      cover.clone().png({ palette: true }).toBuffer(),
    ])
    return [
      createStoredFile('cover', `cover_${size}.webp`, webpCover),
      createStoredFile('cover', `cover_${size}.png`, pngCover),
    ]
  })
  return (await Promise.all(covers)).flat()
}

export async function createImageFiles(name: string, { png }: BookImage): Promise<PublicationFile[]> {
  const webp = await sharp(png).webp({ quality: 85 }).toBuffer()
  return [createStoredFile('image', `${name}.webp`, webp), createStoredFile('image', `${name}.png`, png)]
}
