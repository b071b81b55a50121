/** Returns the share of an image's pixels that are not fully transparent, from 0 to 1. */
export async function getVisiblePixelShareForTest(url: string): Promise<number> {
  const image = new Image(60, 60)
  image.src = url
  await image.decode()
  const canvas = new OffscreenCanvas(60, 60).getContext('2d')
  if (!canvas) return 0
  canvas.drawImage(image, 0, 0, 60, 60)
  const opacities = canvas.getImageData(0, 0, 60, 60).data.filter((_, index) => index % 4 === 3)
  return opacities.filter((opacity) => opacity > 0).length / opacities.length
}
