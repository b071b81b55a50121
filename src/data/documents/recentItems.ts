import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { RecentBookDocument, RecentItem } from '@/data/documents/UserDocuments'

interface RecentKind {
  list: 'books' | 'studyGuides' | 'studyCourse' | 'studyClass' | 'compilations'
  key: 'publicationId' | 'studyGuideId' | 'studyClassId' | 'compilationId'
}

export type RecentLists = Pick<RecentBookDocument, RecentKind['list']>

/** Callers leave out the time; older entries carry `type`. */
export type RecentRecord = Partial<RecentItem> & { type?: string }

/** Where an entry of each type stands, and which of its fields holds the id. */
export const recentKinds = {
  [PublicationTypes.BOOK]: { list: 'books', key: 'publicationId' },
  [PublicationTypes.STUDY_GUIDE]: { list: 'studyGuides', key: 'studyGuideId' },
  [PublicationTypes.SYLLABUS]: { list: 'studyCourse', key: 'publicationId' },
  [PublicationTypes.STUDY_COURSE]: { list: 'studyClass', key: 'studyClassId' },
  [PublicationTypes.COMPILATION]: { list: 'compilations', key: 'compilationId' },
} as const satisfies Record<string, RecentKind>

/** Nothing for a publication that is not kept among the recent ones. */
export const findRecentKind = (publicationType = ''): RecentKind | undefined =>
  Object.hasOwn(recentKinds, publicationType)
    ? recentKinds[publicationType as keyof typeof recentKinds]
    : undefined

export function findRecentId(entry: RecentRecord): string | undefined {
  const key = findRecentKind(entry.publicationType ?? entry.type)?.key
  return key && entry[key]
}

export function createRecentItem(record: RecentRecord | null): RecentItem | undefined {
  const publicationType = record?.publicationType ?? record?.type ?? ''
  const key = findRecentKind(publicationType)?.key
  if (!record || !key) return undefined
  const { publicationId, lastOpenedAt = Date.now() } = record
  return {
    ...(publicationId !== undefined && { publicationId }),
    lastOpenedAt,
    publicationType,
    ...(key !== 'publicationId' && { [key]: record[key] }),
  }
}

/** Only what an item consists of is kept, whatever else an entry carries. */
export function parseRecentLists(document?: Partial<RecentLists>): RecentLists {
  const read = (entries: (RecentRecord | null)[] = []): RecentItem[] =>
    Array.isArray(entries) ? entries.flatMap((entry) => createRecentItem(entry) ?? []) : []
  return {
    books: read(document?.books),
    studyGuides: read(document?.studyGuides),
    studyCourse: read(document?.studyCourse),
    studyClass: read(document?.studyClass),
    compilations: read(document?.compilations),
  }
}
