import type { ReadStore } from '@/core/readerStore'

/** The height in px of a paragraph with one line, at a font size of 100 %. */
const MIN_PARAGRAPH_HEIGHT = 60

/**
 * Returns how many paragraphs fill the screen even if each has only one line. The reader loads and renders this number
 * first, so that the user does not wait for text that is not visible yet.
 */
export const countParagraphsPerScreen = (store: ReadStore): number =>
  Math.ceil(
    (window.innerHeight * 100) /
      MIN_PARAGRAPH_HEIGHT /
      (store.getters['ReadingSettingsStore/getFontSize'] ?? 100),
  )
