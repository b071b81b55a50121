import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { RecentBookDocument, RecentItem } from '@/data/documents/UserDocuments'

interface RecentFieldNames {
  list: 'books' | 'studyGuides' | 'studyCourse' | 'studyClass' | 'compilations'
  key: 'publicationId' | 'studyGuideId' | 'studyClassId' | 'compilationId'
}

export type RecentLists = Pick<RecentBookDocument, RecentFieldNames['list']>

/** A recent item from a request or an old document. `lastOpenedAt` can be missing, and old items have `type`. */
export type RecentRecord = Partial<RecentItem> & { type?: string }

/**
 * For each publication type: the list that contains its recent items, and the field with their id. The names are older
 * than today's terms: `SYLLABUS` is in the list `studyCourse`, and `STUDY_COURSE` is a study class.
 */
export const recentFieldNames = {
  [PublicationTypes.BOOK]: { list: 'books', key: 'publicationId' },
  [PublicationTypes.STUDY_GUIDE]: { list: 'studyGuides', key: 'studyGuideId' },
  [PublicationTypes.SYLLABUS]: { list: 'studyCourse', key: 'publicationId' },
  [PublicationTypes.STUDY_COURSE]: { list: 'studyClass', key: 'studyClassId' },
  [PublicationTypes.COMPILATION]: { list: 'compilations', key: 'compilationId' },
} as const satisfies Record<string, RecentFieldNames>

/** Returns undefined for types that have no recent items. */
export const findRecentFieldNames = (publicationType = ''): RecentFieldNames | undefined =>
  Object.hasOwn(recentFieldNames, publicationType)
    ? recentFieldNames[publicationType as keyof typeof recentFieldNames]
    : undefined

export function findRecentId(record: RecentRecord): string | undefined {
  const key = findRecentFieldNames(record.publicationType ?? record.type)?.key
  return key && record[key]
}

/** Returns undefined if there is no record, or if its publication type has no recent items. */
export function createRecentItem(record: RecentRecord | null): RecentItem | undefined {
  const publicationType = record?.publicationType ?? record?.type ?? ''
  const key = findRecentFieldNames(publicationType)?.key
  if (!record || !key) return undefined
  const { publicationId, lastOpenedAt = Date.now() } = record
  return {
    ...(publicationId !== undefined && { publicationId }),
    lastOpenedAt,
    publicationType,
    ...(key !== 'publicationId' && { [key]: record[key] }),
  }
}

/** Returns the lists of a document, which can be damaged. Skips invalid items, and removes unknown fields. */
export function parseRecentLists(document?: Partial<RecentLists>): RecentLists {
  const parseList = (records: (RecentRecord | null)[] = []): RecentItem[] =>
    Array.isArray(records) ? records.flatMap((record) => createRecentItem(record) ?? []) : []
  return {
    books: parseList(document?.books),
    studyGuides: parseList(document?.studyGuides),
    studyCourse: parseList(document?.studyCourse),
    studyClass: parseList(document?.studyClass),
    compilations: parseList(document?.compilations),
  }
}
