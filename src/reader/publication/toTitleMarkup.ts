import { escapeText, type SafeMarkup } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

/**
 * Converts the title of a chapter or section to safe markup. Titles in a book can contain markup from the publisher,
 * titles in a compilation are plain text that a user has entered.
 */
export const toTitleMarkup = (title: string, isCompilation: boolean): SafeMarkup =>
  isCompilation ? escapeText(title) : sanitize(title)
