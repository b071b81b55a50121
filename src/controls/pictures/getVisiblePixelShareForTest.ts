/** The share of a picture's points that are painted at all. */
export async function getVisiblePixelShareForTest(address: string): Promise<number> {
  const picture = new Image(60, 60)
  picture.src = address
  await picture.decode()
  const canvas = new OffscreenCanvas(60, 60).getContext('2d')
  if (!canvas) return 0
  canvas.drawImage(picture, 0, 0, 60, 60)
  const opacities = canvas.getImageData(0, 0, 60, 60).data.filter((_, index) => index % 4 === 3)
  return opacities.filter((opacity) => opacity > 0).length / opacities.length
}
