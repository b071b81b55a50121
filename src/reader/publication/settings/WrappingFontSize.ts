import type { ReadStore } from '@/core/readerStore'

const LARGEST_SIZE = 150
/** In percent: text beside the book is set smaller. */
const REDUCTION = 20

/** The size of the book's text where popups quote it; nothing for a font without a size, or a small one. */
export function WrappingFontSize(store: ReadStore): string | undefined {
  const [wrapping] = store.getters['ReadingSettingsStore/getWrappingReadingSettingsStyles']
  const base = Number.parseFloat(wrapping?.['font-size'] ?? '')
  const fontSize = store.getters['ReadingSettingsStore/getFontSize'] ?? 0
  if (Number.isNaN(base) || fontSize < 100) return undefined
  return `${(base * (Math.min(fontSize, LARGEST_SIZE) - REDUCTION)) / 100}px`
}
