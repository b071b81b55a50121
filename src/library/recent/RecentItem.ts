import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { RecentItem as StoredRecentItem } from '@/data/documents/UserDocuments'

const logger = getLogger('RecentItem')

/** Which field of a stored entry holds the id of its publication. */
const idFields = {
  [PublicationTypes.BOOK]: 'publicationId',
  [PublicationTypes.STUDY_COURSE]: 'studyClassId',
  [PublicationTypes.COMPILATION]: 'compilationId',
} as const

export type RecentType = keyof typeof idFields

export interface RecentIdentity {
  type: RecentType
  id: string
}

/** A publication that was opened; all else about it is in the catalogue. */
export interface RecentItem extends RecentIdentity {
  /** In ms since the epoch. */
  lastReadingTime: number
}

/** As the user's documents, the server and the settings keep it; older entries carry `type`. */
export interface RecentEntry extends Partial<StoredRecentItem> {
  type?: string
  lastReadingTime?: number
}

export const isRecentType = (type = ''): type is RecentType => Object.hasOwn(idFields, type)

export const isSameItem = (one: RecentIdentity, other: RecentIdentity): boolean =>
  one.id === other.id && one.type === other.type

export const createRecentEntry = ({ type, id }: RecentIdentity): RecentEntry => ({
  publicationType: type,
  [idFields[type]]: id,
})

/** Nothing for a type that is not kept, and for an entry without an id. */
export function readRecentEntry(entry: RecentEntry): RecentItem | undefined {
  if (entry.type && !entry.publicationType) {
    logger.warn(
      'Use "publicationType" in Recent book factory instead of "type". Also "type" will be converted into "publicationType" after any book opening',
    )
  }
  const type = entry.publicationType ?? entry.type
  const id = isRecentType(type) && entry[idFields[type]]
  if (!id) return undefined
  return { type, id, lastReadingTime: entry.lastOpenedAt ?? entry.lastReadingTime ?? Date.now() }
}
