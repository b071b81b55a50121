import { union } from 'es-toolkit'
import type { StoredDocument } from '@/core/StoredDocument'
import { activityMergers } from '@/data/documents/fieldMergers/activityMergers'
import { compilationMergers } from '@/data/documents/fieldMergers/compilationMergers'
import { favouriteMergers } from '@/data/documents/fieldMergers/favouriteMergers'
import { createMapMerger, toList, type FieldMerger } from '@/data/documents/fieldMergers/FieldMerger'
import { bookProgressMergers, libraryProgressMergers } from '@/data/documents/fieldMergers/progressMergers'
import { recentBookMergers } from '@/data/documents/fieldMergers/recentBookMergers'
import { userSettingsMergers } from '@/data/documents/fieldMergers/userSettingsMergers'
import type { IsOtherLater } from '@/data/documents/mergeLists'
import { getChangeTime, mergeHashtags, mergeMaterials } from '@/data/documents/mergeMaterials'
import { UserAchievements } from '@/data/documents/UserAchievements'
import type { CompilationDocument, UserActivityDocument } from '@/data/documents/UserDocuments'

const mergeMaterialField: FieldMerger = (mine, other, isOtherLater) =>
  mergeMaterials(toList(mine), toList(other), isOtherLater)

/** The fields that are merged, by the type of the document. All other fields are those of the newer document. */
const fieldMergers: Record<string, Record<string, FieldMerger>> = {
  usernotes: { notes: mergeMaterialField },
  tags: { values: mergeMaterialField },
  bookmarks: { bookmarks: mergeMaterialField },
  notehashtags: {
    noteHashtags: (mine, other, isOtherLater) => mergeHashtags(toList(mine), toList(other), isOtherLater),
  },
  RecentBook: recentBookMergers,
  FavouritePublications: favouriteMergers,
  bookprogress: bookProgressMergers,
  libraryProgress: libraryProgressMergers,
  userActivity: activityMergers,
  Compilation: compilationMergers,
  StudyClass: {
    teachers: createMapMerger<{ modifiedAt?: number }>({ getTime: getChangeTime }),
    students: createMapMerger<{ modifiedAt?: number }>({ getTime: getChangeTime }),
  },
  userSettings: userSettingsMergers,
}

const isOfType = <T extends StoredDocument>(document: StoredDocument, type: T['type']): document is T =>
  document.type === type

/** Calculates the fields that depend on the merged lists. */
function updateTotals(merged: StoredDocument, winner: StoredDocument, other: StoredDocument): void {
  if (isOfType<CompilationDocument>(merged, 'Compilation')) merged.selectionsCount = merged.items.length
  if (!isOfType<UserActivityDocument>(merged, 'userActivity')) return
  const [completedBooks = [], otherCompletedBooks = []] = [winner, other].map((document) =>
    isOfType<UserActivityDocument>(document, 'userActivity') ? document.achievement.completedBooks : [],
  )
  const achievements = new UserAchievements(merged.achievement).calcAchievements(merged.activity)
  merged.achievement = achievements.setCompletedBooks(union(completedBooks, otherCompletedBooks)).build()
}

function isOtherDocumentLater(other: StoredDocument, mine: StoredDocument): IsOtherLater {
  const [time = 0, otherTime = 0] = [mine.modifiedAt ?? mine.changedAt, other.modifiedAt ?? other.changedAt]
  return time === otherTime ? undefined : otherTime > time
}

function sortFields<T extends object>(record: T): T {
  const sorted = {} as T
  const names = Object.keys(record) as (keyof T)[]
  for (const name of names.sort()) sorted[name] = record[name]
  return sorted
}

/**
 * Merges two versions of a document that were changed on two devices at the same time. `winner` is the version that
 * PouchDB returns; the result gets its revision. The result must depend only on the two documents: then all devices
 * save the same text, and there is no new conflict.
 */
export function mergeDocuments<T extends StoredDocument>(winner: T, other: T): T {
  const isOtherLater = isOtherDocumentLater(other, winner)
  const merged = { ...(isOtherLater ? other : winner), _id: winner._id, _rev: winner._rev }
  for (const [name, mergeField] of Object.entries(fieldMergers[winner.type ?? ''] ?? {})) {
    const field = name as keyof T
    if (winner[field] === undefined && other[field] === undefined) continue
    const value = mergeField(winner[field], other[field], isOtherLater, [winner, other])
    Object.assign(merged, { [field]: value })
  }
  updateTotals(merged, winner, other)
  return sortFields(merged)
}
