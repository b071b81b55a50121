import type { ReadStore } from '@/core/readerStore'

/** In px, for one line at the common size of the font. */
const LEAST_HEIGHT = 60

/** So many paragraphs fill the screen whatever they hold: the first text waits for no other. */
export const countParagraphsPerScreen = (store: ReadStore): number =>
  Math.ceil(
    (window.innerHeight * 100) / LEAST_HEIGHT / (store.getters['ReadingSettingsStore/getFontSize'] ?? 100),
  )
