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

/** Older versions have stored records, newer ones their texts. */
function parse(stored: RawPublication | string): RawPublication | null {
  try {
    return typeof stored === 'string' ? (JSON.parse(stored) as RawPublication | null) : stored
  } catch {
    return null
  }
}

const isWholeLibrary = (searcher: LibrarySearcher): boolean =>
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

/** The recent books as the device remembers them, for the time before the reader's own list has come. */
export const recentBookCache = {
  loadBooks(): BookRecord[] {
    const stored = UnifiedSettingService.getSetting(GROUP, KEY)
    return compact((Array.isArray(stored) ? stored : []).map(parse)).map((book) => new BookRecord(book))
  },

  /** A typed term or a filter leaves only some of the books: these are not remembered. */
  saveBooks(books: readonly PublicationRecord[], searcher: LibrarySearcher): void {
    if (!books.length || !isWholeLibrary(searcher)) return
    const texts = books.slice(0, AppConstants.RECENT_ITEMS_LIMIT).map((book) => book.toJSON())
    if (!isEqual(texts, UnifiedSettingService.getSetting(GROUP, KEY))) {
      UnifiedSettingService.setSetting(GROUP, KEY, texts).catch((error) => logger.error(error))
    }
  },
}
