import { groupBy } from 'es-toolkit'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import type { ReadStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { getPubsLevelRangesLabel } from '@/library/catalogue/getPubsLevelRangesLabel'
import { sortByCategory } from '@/library/catalogue/sortByCategory'
import { sortPublication, sortPublicationEnum } from '@/library/catalogue/sortPublication'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export interface CategoryRow {
  categoryName: string
  /** The levels of suggested books, such as "(lvl 2-7)". */
  levelLabel?: string
  publications: PublicationRecord[]
}

function sortRow(store: ReadStore, category: string, row: PublicationRecord[]): PublicationRecord[] {
  if (category === LibraryCategoryKeys.RECENT) {
    const readingTimes = new Map(
      store.getters['RecentBookStore/getRecentBooks'].map(({ id, lastReadingTime }) => [id, lastReadingTime]),
    )
    const publications = row.map((publication) =>
      publication.with({ lastReadingTime: readingTimes.get(publication.id) }),
    )
    return sortPublication(publications, sortPublicationEnum.LAST_READING_TIME)
  }
  if (category === LibraryCategoryKeys.NEW) {
    const newBookIds = store.getters['LibraryStore/getNewBookIds']
    return sortPublication(row, sortPublicationEnum.NEW_ORDER, { newBookIds })
  }
  return sortPublication(row, store.getters['ContextStore/librarySortStrategy'])
}

/** Returns the rows of the library page. Each edition has its own order of categories. */
export function groupPublicationsByCategory(
  publications: readonly PublicationRecord[],
  store: ReadStore,
): CategoryRow[] {
  const edition = store.getters['ContextStore/brand']
  const publicationsByCategory = groupBy(publications, ({ category = '' }) => category)
  return Object.entries(publicationsByCategory)
    .sort(([first], [second]) => sortByCategory(first, second, edition))
    .map(([categoryName, row]) => ({
      categoryName,
      levelLabel:
        categoryName === LibraryCategoryKeys.SUGGESTED_BOOK
          ? getPubsLevelRangesLabel(row, localize)
          : undefined,
      publications: sortRow(store, categoryName, row),
    }))
}
