/** One white point. */
const WEBP_PICTURE = 'data:image/webp;base64,UklGRiQAAABXRUJQVlA4IBgAAAAwAQCdASoBAAEADMDOJaQAA3AA/uuuAAA='

/** Publications have each picture in two formats; the older one is for web views that cannot read the other. */
export async function findCoverExtension(): Promise<'.webp' | '.png'> {
  const image = new Image()
  image.src = WEBP_PICTURE
  await image.decode().catch(() => undefined)
  return image.naturalWidth > 0 ? '.webp' : '.png'
}
