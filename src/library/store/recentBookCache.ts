import { compact, isEqual } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { BookRecord } from '@/library/records/BookRecord'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const logger = getLogger('LibraryStore')
const GROUP = 'recentBookDumpData'
const KEY = 'books'

/**
 * Saves the records of the recent books on the device, so that the next session can show them until the current list
 * has been loaded. `RecentBookStore` also saves these books, but only their ids and reading times.
 */
export const recentBookCache = {
  loadBooks(): BookRecord[] {
    const savedBooks = UnifiedSettingService.getSetting(GROUP, KEY)
    if (!Array.isArray(savedBooks)) return []
    return compact(savedBooks.map(parseBook)).map((book) => new BookRecord(book))
  },

  /** Does nothing if `searcher` has a search term or filter, because `books` may then be incomplete. */
  saveBooks(books: readonly PublicationRecord[], searcher: LibrarySearcher): void {
    if (!books.length || searcher.hasFilters()) return
    const savedBooks = books
      .slice(0, AppConstants.RECENT_ITEMS_LIMIT)
      .map((book) => JSON.stringify(book.toParsedJson()))
    if (isEqual(savedBooks, UnifiedSettingService.getSetting(GROUP, KEY))) return
    UnifiedSettingService.setSetting(GROUP, KEY, savedBooks).catch((error) => logger.error(error))
  },
}

/** Parses the JSON of a saved book. Older versions of the application have saved the object itself. */
function parseBook(savedBook: RawPublication | string): RawPublication | null {
  if (typeof savedBook !== 'string') return savedBook
  try {
    return JSON.parse(savedBook) as RawPublication | null
  } catch {
    return null
  }
}
