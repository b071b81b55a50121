import { whenPainted } from '@/core/utilities/whenPainted'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. One that hangs holds up nothing else for longer. */
const PATIENCE = 3000

function isInView(picture: HTMLImageElement): boolean {
  const { top, bottom, left, right, width } = picture.getBoundingClientRect()
  const isOnScreen = width > 0 && bottom > 0 && top < innerHeight && right > 0 && left < innerWidth
  // Where none will come, its place is kept and hidden.
  return isOnScreen && getComputedStyle(picture).visibility === 'visible'
}

/** One whose address is still looked for counts as complete. */
const isComing = (picture: HTMLImageElement): boolean => !(picture.src && picture.complete)

const hasEnded = (picture: HTMLImageElement): Promise<unknown> =>
  new Promise((resolve) => {
    for (const end of ['load', 'error']) picture.addEventListener(end, resolve, { once: true })
  })

async function watchPictures(): Promise<void> {
  await whenPainted()
  await Promise.all([...document.images].filter(isComing).filter(isInView).map(hasEnded))
}

/** Resolves when the pictures that one looks at have come. */
export const whenVisibleImagesLoaded = (): Promise<void> =>
  Promise.race([watchPictures(), PromiseUtils.wait(PATIENCE)])
