import type { ObjectDirective } from 'vue'
import { AppPictures } from '@/controls/pictures/AppPictures'

export const { emptyCover } = AppPictures

/** Shows the empty cover if an `<img>` has no URL or fails to load. Not used at present. */
export const vCoverFallback: ObjectDirective<HTMLImageElement> = {
  beforeMount(image) {
    image.onerror = () => {
      if (image.getAttribute('src') !== emptyCover) image.src = emptyCover
    }
  },
  mounted(image) {
    if (!image.hasAttribute('src')) image.src = emptyCover
  },
}
