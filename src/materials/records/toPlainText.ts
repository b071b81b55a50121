import { createDetachedElement } from '@/reader/text/createDetachedElement'

const BLOCK_ENDS = /<\/(?:p|li|h[1-6]|blockquote|pre|div)>|<br[^>]*>/gi

/** Returns the text of a note on one line. Words of different paragraphs are separated by a space. */
export const toPlainText = (markup: string): string =>
  (createDetachedElement(markup.replace(BLOCK_ENDS, ' $&')).textContent ?? '').replace(/\s+/g, ' ').trim()
