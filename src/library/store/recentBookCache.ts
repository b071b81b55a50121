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

/** Parses a saved book. `saveBooks` saves JSON, but older versions of the application have saved objects. */
function parseBook(stored: RawPublication | string): RawPublication | null {
  try {
    return typeof stored === 'string' ? (JSON.parse(stored) as RawPublication | null) : stored
  } catch {
    return null
  }
}

const hasNoFilters = (searcher: LibrarySearcher): boolean =>
  !searcher.term &&
  !searcher.authorSlug &&
  !searcher.category &&
  !searcher.stateFilter &&
  !searcher.categories?.length &&
  !searcher.durations?.length &&
  !searcher.difficultyRange &&
  !searcher.genres.length &&
  !searcher.audio &&
  !searcher.withoutAudio &&
  !searcher.offline

/**
 * Saves the records of the recent books on the device, so that the next session can show them until the current list
 * has been loaded. `RecentBookStore` also saves these books, but only their ids and reading times.
 */
export const recentBookCache = {
  loadBooks(): BookRecord[] {
    const stored = UnifiedSettingService.getSetting(GROUP, KEY)
    return compact((Array.isArray(stored) ? stored : []).map(parseBook)).map((book) => new BookRecord(book))
  },

  /** Does nothing if `searcher` has a search term or filter, because `books` may then be incomplete. */
  saveBooks(books: readonly PublicationRecord[], searcher: LibrarySearcher): void {
    if (!books.length || !hasNoFilters(searcher)) return
    // `toJSON` returns a string for each book.
    const savedBooks = books.slice(0, AppConstants.RECENT_ITEMS_LIMIT).map((book) => book.toJSON())
    if (!isEqual(savedBooks, UnifiedSettingService.getSetting(GROUP, KEY))) {
      UnifiedSettingService.setSetting(GROUP, KEY, savedBooks).catch((error) => logger.error(error))
    }
  },
}
