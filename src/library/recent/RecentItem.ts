import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import { findRecentId, recentFieldNames } from '@/data/documents/recentItems'
import type { RecentItem as StoredRecentItem } from '@/data/documents/UserDocuments'

const logger = getLogger('RecentItem')

const { BOOK, STUDY_COURSE, COMPILATION } = PublicationTypes
const recentItemTypes = [BOOK, STUDY_COURSE, COMPILATION] as const

export type RecentItemType = (typeof recentItemTypes)[number]

export interface RecentItemKey {
  type: RecentItemType
  id: string
}

/** A publication that the user has opened. `createRecentItemView` adds its name and other data from the catalogue. */
export interface RecentItem extends RecentItemKey {
  /** In ms since the epoch. */
  lastReadingTime: number
}

/** A recent item as it is stored or sent by the server. Old entries have `type` instead of `publicationType`. */
export interface RecentEntry extends Partial<StoredRecentItem> {
  type?: string
  /** Replaces `lastOpenedAt` in the entries that `RecentBookStore` saves on the device. */
  lastReadingTime?: number
}

export const isRecentItemType = (type = ''): type is RecentItemType =>
  (recentItemTypes as readonly string[]).includes(type)

export const isSameRecentItem = (one: RecentItemKey, other: RecentItemKey): boolean =>
  one.id === other.id && one.type === other.type

export const toRecentEntry = ({ type, id }: RecentItemKey): RecentEntry => ({
  publicationType: type,
  [recentFieldNames[type].key]: id,
})

/**
 * Returns undefined if the entry has no id, or a type that is not in `recentItemTypes`. An entry without a time counts
 * as opened just now.
 */
export function parseRecentEntry(entry: RecentEntry): RecentItem | undefined {
  if (entry.type && !entry.publicationType) {
    logger.warn(
      'Use "publicationType" in Recent book factory instead of "type". Also "type" will be converted into "publicationType" after any book opening',
    )
  }
  const type = entry.publicationType ?? entry.type
  const id = isRecentItemType(type) && findRecentId(entry)
  if (!id) return undefined
  return { type, id, lastReadingTime: entry.lastOpenedAt ?? entry.lastReadingTime ?? Date.now() }
}
