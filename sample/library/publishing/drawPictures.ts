import sharp from 'sharp'
import { coverPixels } from '@/core/constants/files/CoverSizes'
import type { PublicationFile } from './Publication'
import { storedFile } from './storedFile'
import type { Picture } from './Work'

/** A cover in every size, for browsers with and without WebP. */
export async function drawCover(png: Buffer): Promise<PublicationFile[]> {
  const drawn = Object.values(coverPixels).map(async (size) => {
    const [width, height] = size.split('x').map(Number)
    const cover = sharp(png).resize({ width, height, fit: 'fill' })
    const [webp, plain] = await Promise.all([
      cover.clone().webp({ quality: 85 }).toBuffer(),
      cover.clone().png({ palette: true }).toBuffer(),
    ])
    return [storedFile('cover', `cover_${size}.webp`, webp), storedFile('cover', `cover_${size}.png`, plain)]
  })
  return (await Promise.all(drawn)).flat()
}

export async function drawPicture(name: string, { png }: Picture): Promise<PublicationFile[]> {
  const webp = await sharp(png).webp({ quality: 85 }).toBuffer()
  return [storedFile('image', `${name}.webp`, webp), storedFile('image', `${name}.png`, png)]
}
