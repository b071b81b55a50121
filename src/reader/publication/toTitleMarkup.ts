import { escapeText } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

/** The titles of a book are markup of its publisher, those of a compilation what somebody typed. */
export const toTitleMarkup = (title: string, isCompilation: boolean): string =>
  isCompilation ? escapeText(title) : sanitize(title)
