import type { ObjectDirective } from 'vue'
import { AppPictures } from '@/controls/pictures/AppPictures'

export const { emptyCover } = AppPictures

/** `v-cover-fallback` on a picture element: the empty cover in place of one that is missing or does not load. */
export const vCoverFallback: ObjectDirective<HTMLImageElement> = {
  beforeMount(picture) {
    picture.onerror = () => {
      if (picture.getAttribute('src') !== emptyCover) picture.src = emptyCover
    }
  },
  mounted(picture) {
    if (!picture.hasAttribute('src')) picture.src = emptyCover
  },
}
