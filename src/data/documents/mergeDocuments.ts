import { mapValues, orderBy, pickBy, union } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import type { StoredDocument } from '@/core/StoredDocument'
import { isDefaultGoal } from '@/data/documents/ActivitySettings'
import { getPositionTime } from '@/data/documents/getPositionTime'
import { mergeDayWordCounts, mergeProgressRanges } from '@/data/documents/mergeBookProgress'
import {
  mergeKeys,
  mergeLists,
  mergeMaps,
  type IsOtherLater,
  type MergeRule,
} from '@/data/documents/mergeLists'
import { getChangeTime, mergeHashtags, mergeMaterials } from '@/data/documents/mergeMaterials'
import { findRecentId } from '@/data/documents/recentItems'
import { summarizeActivityDay } from '@/data/documents/summarizeActivityDay'
import { UserAchievements } from '@/data/documents/UserAchievements'
import type {
  ActivityDay,
  BookProgressDocument,
  CompilationDocument,
  FavouriteItem,
  FavouritePublicationsDocument,
  GoalSettings,
  LibraryProgressEntry,
  RecentItem,
  StoredProgressRange,
  UserActivityDocument,
  UserSettingsDocument,
} from '@/data/documents/UserDocuments'

type Documents = [mine: StoredDocument, other: StoredDocument]

/** Merges the values of one field. `documents` are the two documents that contain them. */
type FieldMerger = (
  mine: unknown,
  other: unknown,
  isOtherLater: IsOtherLater,
  documents: Documents,
) => unknown

const toList = <T>(value: unknown): T[] => (Array.isArray(value) ? value : [])
const toMap = <T>(value: unknown): Record<string, T> => Object(value ?? {}) as Record<string, T>

const createListMerger =
  <T>(getKey: (entry: T) => string | number, rule: MergeRule<T> = {}): FieldMerger =>
  (mine, other, isOtherLater) =>
    mergeLists<T>({ ...rule, getKey }, toList(mine), toList(other), isOtherLater)

const createMapMerger =
  <T>(rule: MergeRule<T> = {}): FieldMerger =>
  (mine, other, isOtherLater) =>
    mergeMaps<T>(rule, toMap(mine), toMap(other), isOtherLater)

const mergeIds: FieldMerger = (mine, other) => union(toList<string>(mine), toList<string>(other))

const chooseLatestTime: FieldMerger = (mine, other) => Math.max(Number(mine ?? 0), Number(other ?? 0))

/** Compares the times of a field in both documents. If they are equal, the newer document counts as later. */
const isOtherFieldLater = (
  [time = 0, otherTime = 0]: (number | undefined)[],
  isOtherLater: IsOtherLater,
): IsOtherLater => (time === otherTime ? isOtherLater : otherTime > time)

/**
 * Uses the order that was changed last. Items that only the other document has are inserted after the same neighbour.
 */
const mergeCompilationItems: FieldMerger = (mine, other, isOtherLater, documents) => {
  const compilations = documents as [CompilationDocument, CompilationDocument]
  const orderTimes = compilations.map(({ orderedAt }) => orderedAt)
  const [myItems, otherItems] = [toList<string>(mine), toList<string>(other)]
  const items = isOtherFieldLater(orderTimes, isOtherLater)
    ? mergeKeys(otherItems, myItems)
    : mergeKeys(myItems, otherItems)
  const removedItems = new Set(
    compilations.flatMap((compilation) => toList<string>(compilation.removedItems)),
  )
  return items.filter((id) => !removedItems.has(id))
}

/**
 * Chooses the value that was changed last, even if the other document was saved later: adding an excerpt on one
 * device must not undo a new title from another one.
 */
const createLatestValueMerger =
  (field: 'title' | 'description' | 'coverFileName' | 'default'): FieldMerger =>
  (mine, other, isOtherLater, documents) => {
    const times = documents.map((document) => (document as CompilationDocument).fieldTimes?.[field])
    return isOtherFieldLater(times, isOtherLater) ? other : mine
  }

/** Chooses the value of the version that was shared. A compilation that was shared on one device remains shared. */
const createSharingMerger =
  (field: 'sharingUrl' | 'sharingId'): FieldMerger =>
  (_mine, _other, isOtherLater, documents) => {
    const [mine, other] = documents as [CompilationDocument, CompilationDocument]
    const newestFirst = isOtherLater ? [other, mine] : [mine, other]
    const shared = newestFirst.find(({ sharingUrl }) => sharingUrl) ?? newestFirst.find((each) => each[field])
    return shared?.[field]
  }

const mergeMaterialField: FieldMerger = (mine, other, isOtherLater) =>
  mergeMaterials(toList(mine), toList(other), isOtherLater)

const getRecentKey = (item: RecentItem): string => findRecentId(item) ?? item.publicationId ?? ''

const mergeRecentItems: FieldMerger = (...args) => {
  const merge = createListMerger<RecentItem>(getRecentKey, { getTime: ({ lastOpenedAt }) => lastOpenedAt })
  const newestFirst = orderBy(merge(...args) as RecentItem[], ['lastOpenedAt', getRecentKey], ['desc', 'asc'])
  return newestFirst.slice(0, AppConstants.RECENT_ITEMS_LIMIT)
}

const mergeTimes = createMapMerger<number>({ merge: Math.max })

/** Removes favourites that were removed on one device, unless they were added again later. */
const mergeFavourites: FieldMerger = (mine, other, isOtherLater, documents) => {
  const [removed, otherRemoved] = documents.map(
    (document) => (document as FavouritePublicationsDocument).removedAt,
  )
  const removedAt = toMap<number>(mergeTimes(removed, otherRemoved, isOtherLater, documents))
  const mergeItems = createMapMerger<FavouriteItem>({ getTime: ({ addedAt }) => addedAt })
  const items = toMap<FavouriteItem>(mergeItems(mine, other, isOtherLater, documents))
  return pickBy(items, ({ addedAt = 0 }, id) => addedAt >= (removedAt[id] ?? 0))
}

/**
 * Chooses the highest values, because reading only adds to the progress. Progress from before the last reset does not
 * count, but a completed publication stays completed.
 */
function mergeLibraryProgress(mine: LibraryProgressEntry, other: LibraryProgressEntry): LibraryProgressEntry {
  const resetAt = Math.max(mine.resetAt ?? 0, other.resetAt ?? 0)
  const validEntries = [mine, other].filter((entry) => (entry.resetAt ?? 0) === resetAt)
  const completed = mine.completed || other.completed
  return {
    readPercent: Math.max(...validEntries.map(({ readPercent }) => readPercent)),
    completed,
    totalWordsPerBook: Math.max(...validEntries.map(({ totalWordsPerBook }) => totalWordsPerBook)),
    readWords: Math.max(...validEntries.map(({ readWords }) => readWords)),
    startAt: Math.min(mine.startAt, other.startAt),
    endAt: completed ? Math.max(mine.endAt ?? 0, other.endAt ?? 0) : null,
    ...(resetAt && { resetAt }),
  }
}

type ReadWords = ActivityDay['publications'][string]

const mergeReadWords = (mine: ReadWords, other: ReadWords): ReadWords => ({
  readWords: Math.max(mine.readWords || 0, other.readWords || 0),
  changedAt: Math.max(mine.changedAt, other.changedAt),
})

function mergeActivityDay(mine: ActivityDay, other: ActivityDay): ActivityDay {
  const isOtherLater = other.changedAt > mine.changedAt
  const later = isOtherLater ? other : mine
  const rule = { merge: mergeReadWords }
  const publications = mergeMaps(rule, mine.publications, other.publications, isOtherLater)
  const words = Object.values(publications).reduce((sum, { readWords }) => sum + (readWords || 0), 0)
  return { ...later, publications, ...summarizeActivityDay(later.goal, words) }
}

const mergeActivity: FieldMerger = (...args) => {
  const merge = createListMerger<ActivityDay>(({ date }) => date, { merge: mergeActivityDay })
  return orderBy(merge(...args) as ActivityDay[], ['date'], ['asc'])
}

/** Prefers a goal that the user has set to the default goal, even if the default goal is newer. */
const mergeGoalSettings: FieldMerger = (mine, other) => {
  const [mySettings, otherSettings] = [mine, other] as (GoalSettings | undefined)[]
  const isSet = mySettings !== undefined && !isDefaultGoal(mySettings)
  const isOtherSet = otherSettings !== undefined && !isDefaultGoal(otherSettings)
  if (isSet !== isOtherSet) return isSet ? mine : other
  return (otherSettings?.changedAt ?? 0) > (mySettings?.changedAt ?? 0) ? other : mine
}

const mergeRanges: FieldMerger = (mine, other) => mergeProgressRanges(toList(mine), toList(other))

const getPositionTimes = (documents: Documents): number[] =>
  documents.map((document) => getPositionTime(document as BookProgressDocument))

/**
 * Chooses the position to which the user went last. The other document may be newer, because an old position is saved
 * again with everything that the user reads there.
 */
const chooseLatestPosition: FieldMerger = (mine, other, isOtherLater, documents) =>
  isOtherFieldLater(getPositionTimes(documents), isOtherLater) ? other : mine

const chooseLatestPositionTime: FieldMerger = (_mine, _other, _isOtherLater, documents) =>
  Math.max(...getPositionTimes(documents))

const mergeWordCounts: FieldMerger = (mine, other, _isOtherLater, documents) => {
  const [ranges = [], otherRanges = []] = documents.map((document) =>
    toList<StoredProgressRange>((document as BookProgressDocument).ranges),
  )
  return mergeDayWordCounts({ ranges, days: toMap(mine) }, { ranges: otherRanges, days: toMap(other) })
}

type TimedSettings = Record<string, { value: unknown; time?: number }>

/**
 * Chooses the newer value for each single setting, so that a change of one setting does not undo a change of another.
 */
const mergeUserSettings: FieldMerger = (mine, other, isOtherLater, documents) => {
  const [timed = {}, otherTimed = {}] = [mine, other].map((groups, index) => {
    const { settingTimes } = documents[index] as UserSettingsDocument
    return mapValues(toMap<Record<string, unknown>>(groups), (settings, group): TimedSettings =>
      mapValues(settings, (value, key) => ({ value, time: settingTimes?.[group]?.[key] })),
    )
  })
  const mergeGroup = (group: TimedSettings, otherGroup: TimedSettings): TimedSettings =>
    mergeMaps({ getTime: ({ time }) => time }, group, otherGroup, isOtherLater)
  const merged = mergeMaps({ merge: mergeGroup }, timed, otherTimed, isOtherLater)
  return mapValues(merged, (settings) => mapValues(settings, ({ value }) => value))
}

const mergeSettingTimes = createMapMerger<Record<string, number>>({
  merge: (mine, other) => mergeMaps({ merge: Math.max }, mine, other, undefined),
})

/** The fields that are merged, by the type of the document. All other fields are those of the newer document. */
const fieldMergers: Record<string, Record<string, FieldMerger>> = {
  usernotes: { notes: mergeMaterialField },
  tags: { values: mergeMaterialField },
  bookmarks: { bookmarks: mergeMaterialField },
  notehashtags: {
    noteHashtags: (mine, other, isOtherLater) => mergeHashtags(toList(mine), toList(other), isOtherLater),
  },
  RecentBook: {
    books: mergeRecentItems,
    studyGuides: mergeRecentItems,
    studyCourse: mergeRecentItems,
    studyClass: mergeRecentItems,
    compilations: mergeRecentItems,
  },
  FavouritePublications: { favouritePubsMap: mergeFavourites, removedAt: mergeTimes },
  bookprogress: {
    ranges: mergeRanges,
    readingArea: chooseLatestPosition,
    readingCurrentLocator: chooseLatestPosition,
    audioCurrentLocator: chooseLatestPosition,
    placeAt: chooseLatestPositionTime,
    studyItemWordsCountByDates: mergeWordCounts,
  },
  libraryProgress: { progressSummary: createMapMerger({ merge: mergeLibraryProgress }) },
  userActivity: {
    activity: mergeActivity,
    settings: mergeGoalSettings,
  },
  Compilation: {
    items: mergeCompilationItems,
    removedItems: mergeIds,
    orderedAt: chooseLatestTime,
    title: createLatestValueMerger('title'),
    description: createLatestValueMerger('description'),
    coverFileName: createLatestValueMerger('coverFileName'),
    default: createLatestValueMerger('default'),
    fieldTimes: mergeTimes,
    sharingUrl: createSharingMerger('sharingUrl'),
    sharingId: createSharingMerger('sharingId'),
  },
  StudyClass: {
    teachers: createMapMerger<{ modifiedAt?: number }>({ getTime: getChangeTime }),
    students: createMapMerger<{ modifiedAt?: number }>({ getTime: getChangeTime }),
  },
  userSettings: {
    userSettings: mergeUserSettings,
    settingTimes: mergeSettingTimes,
  },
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
