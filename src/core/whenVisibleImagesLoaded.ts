import { whenPainted } from '@/core/utilities/whenPainted'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

const MAX_WAIT_MS = 3000

function isVisible(image: HTMLImageElement): boolean {
  const { top, bottom, left, right, width } = image.getBoundingClientRect()
  const isInWindow = width > 0 && bottom > 0 && top < innerHeight && right > 0 && left < innerWidth
  // Images without a URL are hidden with CSS. They may never load, so nothing must wait for them.
  return isInWindow && getComputedStyle(image).visibility === 'visible'
}

/** An image without `src` counts as pending, because its URL is still being determined. */
const isPending = (image: HTMLImageElement): boolean => !(image.src && image.complete)

const waitForImage = (image: HTMLImageElement): Promise<unknown> =>
  new Promise((resolve) => {
    for (const event of ['load', 'error']) image.addEventListener(event, resolve, { once: true })
  })

async function waitForVisibleImages(): Promise<void> {
  await whenPainted()
  await Promise.all([...document.images].filter(isPending).filter(isVisible).map(waitForImage))
}

/** Resolves when all visible images have loaded or failed, or after three seconds. */
export const whenVisibleImagesLoaded = (): Promise<void> =>
  Promise.race([waitForVisibleImages(), PromiseUtils.wait(MAX_WAIT_MS)])
