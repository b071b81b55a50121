/** An image of one white pixel. */
const WEBP_PIXEL = 'data:image/webp;base64,UklGRiQAAABXRUJQVlA4IBgAAAAwAQCdASoBAAEADMDOJaQAA3AA/uuuAAA='

/**
 * Returns the extension of the images that this browser uses. Publications contain each image as WebP, and as PNG for
 * browsers that cannot decode WebP.
 */
export async function findCoverExtension(): Promise<'.webp' | '.png'> {
  const image = new Image()
  image.src = WEBP_PIXEL
  await image.decode().catch(() => undefined)
  return image.naturalWidth > 0 ? '.webp' : '.png'
}
