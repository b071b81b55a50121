import { createDetachedElement } from '@/reader/text/createDetachedElement'

const BLOCK_ENDS = /<\/(?:p|li|h[1-6]|blockquote|pre|div)>|<br[^>]*>/gi

/** What somebody reads in a note, on one line: words that the markup parts are found together. */
export const toPlainText = (markup: string): string =>
  (createDetachedElement(markup.replace(BLOCK_ENDS, ' $&')).textContent ?? '').replace(/\s+/g, ' ').trim()
