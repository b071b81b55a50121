import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'

const logger = getLogger('getStoredList')
/** Ids of documents for which the warning was logged. */
const reportedIds = new Set<string>()

/** Returns a copy of a list in a document. A damaged list counts as empty, so that the next change repairs it. */
export function getStoredList<T>(document: StoredDocument | undefined, list: readonly T[] | undefined): T[] {
  if (Array.isArray(list)) return [...list]
  if (document && !reportedIds.has(document._id)) {
    reportedIds.add(document._id)
    logger.warn(`A list in the document ${document._id} is damaged`)
  }
  return []
}
