import { AppPictures } from '@/controls/pictures/AppPictures'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'

const logger = getLogger('imageLoaderMixin')

/** Whether this is the empty placeholder from the book, or the default image that was shown after an error. */
const isPlaceholder = (image: HTMLImageElement): boolean =>
  Boolean(image.dataset.src) &&
  (image.src.includes('base64') || image.getAttribute('src') === AppPictures.defaultBookImage)

async function loadImage(image: HTMLImageElement, store: AppStore, publicationId: string): Promise<void> {
  const src = image.dataset.src ?? ''
  image.setAttribute('in-progress', '')
  try {
    const path = await store.dispatch('BookStore/getImagePathByBookId', { publicationId, src })
    image.addEventListener(
      'error',
      () => {
        logger.warn(`Get error on load dataSrc: ${src}`)
        image.src = AppPictures.defaultBookImage
        image.removeAttribute('loaded')
      },
      { once: true },
    )
    image.src = path
    image.setAttribute('loaded', '')
  } finally {
    image.removeAttribute('in-progress')
  }
}

/**
 * Loads the images of a rendered text. The markup of a book only contains empty placeholders of the same size. Images
 * that could not be loaded before are requested again.
 */
export async function replacePlaceholderImages(
  element: Element,
  store: AppStore,
  publicationId: string,
): Promise<void> {
  const images = [...element.querySelectorAll<HTMLImageElement>('img:not([loaded], [in-progress])')]
  const results = await Promise.allSettled(
    images.filter(isPlaceholder).map((image) => loadImage(image, store, publicationId)),
  )
  for (const result of results) {
    if (result.status === 'rejected') logger.error(`Get error on load images ${result.reason}`)
  }
}
