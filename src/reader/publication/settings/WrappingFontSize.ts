import type { ReadStore } from '@/core/readerStore'

/** In percent. Larger font sizes have no effect on popups. */
const MAX_FONT_SIZE = 150
/** Popups show the text smaller than the book does, by this many percentage points. */
const REDUCTION = 20

/**
 * Returns the font size for popups that show text of the book, for example "17.6px". Returns undefined if the
 * configuration defines no size for the font, or if the user has chosen less than 100 %.
 */
export function WrappingFontSize(store: ReadStore): string | undefined {
  const [wrapping] = store.getters['ReadingSettingsStore/getWrappingReadingSettingsStyles']
  const base = Number.parseFloat(wrapping?.['font-size'] ?? '')
  const fontSize = store.getters['ReadingSettingsStore/getFontSize'] ?? 0
  if (Number.isNaN(base) || fontSize < 100) return undefined
  return `${(base * (Math.min(fontSize, MAX_FONT_SIZE) - REDUCTION)) / 100}px`
}
