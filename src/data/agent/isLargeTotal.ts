import type { StoredDocument } from '@/core/StoredDocument'

/** In characters. About half a year of daily activity. */
const LARGE_DOCUMENT_LENGTH = 32_000

/**
 * Whether this document contains so many totals that it should not be sent with each change. It has an entry for each
 * day or book, grows for years, and changes with every paragraph that the user reads or hears.
 */
export const isLargeTotal = (document: StoredDocument): boolean =>
  (document.type === 'userActivity' || document.type === 'libraryProgress') &&
  JSON.stringify(document).length > LARGE_DOCUMENT_LENGTH
