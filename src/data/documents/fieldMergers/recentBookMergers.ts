/*
 * Merges each list of recently opened items by key, sorts it by the time of opening and cuts it to
 * the limit.
 */
import { orderBy } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { createListMerger, type FieldMerger } from '@/data/documents/fieldMergers/FieldMerger'
import { findRecentId } from '@/data/documents/recentItems'
import type { RecentItem } from '@/data/documents/UserDocuments'

const getRecentKey = (item: RecentItem): string => findRecentId(item) ?? item.publicationId ?? ''

/** Keeps only the items that were opened last. */
const mergeRecentItems: FieldMerger = (...args) => {
  const merge = createListMerger<RecentItem>(getRecentKey, { getTime: ({ lastOpenedAt }) => lastOpenedAt })
  // The key decides between equal times, so the order, and with it the items that are cut off,
  // does not depend on which version is `mine`.
  const newestFirst = orderBy(merge(...args) as RecentItem[], ['lastOpenedAt', getRecentKey], ['desc', 'asc'])
  return newestFirst.slice(0, AppConstants.RECENT_ITEMS_LIMIT)
}

export const recentBookMergers: Record<string, FieldMerger> = {
  books: mergeRecentItems,
  studyGuides: mergeRecentItems,
  studyCourse: mergeRecentItems,
  studyClass: mergeRecentItems,
  compilations: mergeRecentItems,
}
