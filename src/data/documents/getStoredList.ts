import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'

const logger = getLogger('storedList')
const warned = new Set<string>()

/** A list of a stored document; a damaged one counts as empty, and the next change writes a list again. */
export function getStoredList<T>(document: StoredDocument | undefined, list: readonly T[] | undefined): T[] {
  if (Array.isArray(list)) return [...list]
  if (document && !warned.has(document._id)) {
    warned.add(document._id)
    logger.warn(`No list in document ${document._id}`)
  }
  return []
}
