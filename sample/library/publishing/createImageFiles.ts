import sharp from 'sharp'
import { coverPixels } from '@/core/constants/files/CoverSizes'
import type { PublicationFile } from './Publication'
import { createStoredFile } from './createStoredFile'
import type { BookImage } from './Work'

/** Returns the cover in every size, as WebP and as PNG for browsers without WebP. */
export async function createCoverFiles(png: Buffer): Promise<PublicationFile[]> {
  const drawn = Object.values(coverPixels).map(async (size) => {
    const [width, height] = size.split('x').map(Number)
    const cover = sharp(png).resize({ width, height, fit: 'fill' })
    const [webp, plain] = await Promise.all([
      cover.clone().webp({ quality: 85 }).toBuffer(),
      cover.clone().png({ palette: true }).toBuffer(),
    ])
    return [
      createStoredFile('cover', `cover_${size}.webp`, webp),
      createStoredFile('cover', `cover_${size}.png`, plain),
    ]
  })
  return (await Promise.all(drawn)).flat()
}

export async function createImageFiles(name: string, { png }: BookImage): Promise<PublicationFile[]> {
  const webp = await sharp(png).webp({ quality: 85 }).toBuffer()
  return [createStoredFile('image', `${name}.webp`, webp), createStoredFile('image', `${name}.png`, png)]
}
