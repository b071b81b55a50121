import { mapValues, orderBy, pickBy, union } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import type { StoredDocument } from '@/core/StoredDocument'
import { isDefaultGoal } from '@/data/documents/ActivitySettings'
import { summarizeActivityDay } from '@/data/documents/summarizeActivityDay'
import { getPositionTime } from '@/data/documents/getPositionTime'
import { mergeDayWordCounts, mergeProgressRanges } from '@/data/documents/mergeBookProgress'
import {
  mergeKeys,
  mergeLists,
  mergeMaps,
  type MergeRule,
  type IsOtherLater,
} from '@/data/documents/mergeLists'
import { getChangeTime, mergeHashtags, mergeMaterials } from '@/data/documents/mergeMaterials'
import { findRecentId } from '@/data/documents/recentItems'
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

type FieldJoin = (
  mine: unknown,
  other: unknown,
  isOtherLater: IsOtherLater,
  documents: [mine: StoredDocument, other: StoredDocument],
) => unknown

const toList = <T>(value: unknown): T[] => (Array.isArray(value) ? value : [])
const toMap = <T>(value: unknown): Record<string, T> => Object(value ?? {}) as Record<string, T>

const listOf =
  <T>(key: (entry: T) => string | number, rule: MergeRule<T> = {}): FieldJoin =>
  (mine, other, isOtherLater) =>
    mergeLists<T>({ ...rule, key }, toList(mine), toList(other), isOtherLater)

const mapOf =
  <T>(rule: MergeRule<T> = {}): FieldJoin =>
  (mine, other, isOtherLater) =>
    mergeMaps<T>(rule, toMap(mine), toMap(other), isOtherLater)

const idList: FieldJoin = (mine, other) => union(toList<string>(mine), toList<string>(other))

const latest: FieldJoin = (mine, other) => Math.max(Number(mine ?? 0), Number(other ?? 0))

/** By the times of both sides, else like the documents. */
const isOtherLatest = (
  [time = 0, otherTime = 0]: (number | undefined)[],
  isOtherLater: IsOtherLater,
): IsOtherLater => (time === otherTime ? isOtherLater : otherTime > time)

/** The order that was chosen last, with what the other side has added behind the item that it followed there. */
const compilationItems: FieldJoin = (mine, other, isOtherLater, documents) => {
  const sides = documents as [CompilationDocument, CompilationDocument]
  const orderTimes = sides.map(({ orderedAt }) => orderedAt)
  const isOtherOrder = isOtherLatest(orderTimes, isOtherLater)
  const lists: [string[], string[]] = [toList(mine), toList(other)]
  const removed = new Set(sides.flatMap(({ removedItems }) => toList<string>(removedItems)))
  return mergeKeys(...(isOtherOrder ? ([lists[1], lists[0]] as const) : lists)).filter(
    (id) => !removed.has(id),
  )
}

/** Who adds an excerpt takes back no name that another device has given meanwhile. */
const changedLast =
  (field: 'title' | 'description' | 'coverFileName' | 'default'): FieldJoin =>
  (mine, other, isOtherLater, documents) => {
    const times = documents.map((side) => (side as CompilationDocument).fieldTimes?.[field])
    return isOtherLatest(times, isOtherLater) ? other : mine
  }

/** What was shared once stays shared. */
const ofSharedSide =
  (field: 'sharingUrl' | 'sharingId'): FieldJoin =>
  (_mine, _other, isOtherLater, documents) => {
    const [mine, other] = documents as [CompilationDocument, CompilationDocument]
    const sides = isOtherLater ? [other, mine] : [mine, other]
    return (sides.find(({ sharingUrl }) => sharingUrl) ?? sides.find((side) => side[field]))?.[field]
  }

const materials: FieldJoin = (mine, other, isOtherLater) =>
  mergeMaterials(toList(mine), toList(other), isOtherLater)

const recentKey = (item: RecentItem): string => findRecentId(item) ?? item.publicationId ?? ''

const recentItems: FieldJoin = (...sides) => {
  const items = listOf<RecentItem>(recentKey, { time: ({ lastOpenedAt }) => lastOpenedAt })(...sides)
  const newestFirst = orderBy(items as RecentItem[], ['lastOpenedAt', recentKey], ['desc', 'asc'])
  return newestFirst.slice(0, AppConstants.RECENT_ITEMS_LIMIT)
}

const times = mapOf<number>({ join: Math.max })

/** What one device has taken out stays out, unless it was added again after that. */
const favourites: FieldJoin = (mine, other, isOtherLater, documents) => {
  const [removed, otherRemoved] = documents.map((side) => (side as FavouritePublicationsDocument).removedAt)
  const removedAt = toMap<number>(times(removed, otherRemoved, isOtherLater, documents))
  const items = mapOf<FavouriteItem>({ time: ({ addedAt }) => addedAt })(mine, other, isOtherLater, documents)
  return pickBy(toMap<FavouriteItem>(items), ({ addedAt = 0 }, id) => addedAt >= (removedAt[id] ?? 0))
}

/** Reading only ever adds to what was read since the last reset, and a completed publication stays completed. */
function joinProgress(mine: LibraryProgressEntry, other: LibraryProgressEntry): LibraryProgressEntry {
  const resetAt = Math.max(mine.resetAt ?? 0, other.resetAt ?? 0)
  const sides = [mine, other].filter((side) => (side.resetAt ?? 0) === resetAt)
  const completed = mine.completed || other.completed
  return {
    readPercent: Math.max(...sides.map(({ readPercent }) => readPercent)),
    completed,
    totalWordsPerBook: Math.max(...sides.map(({ totalWordsPerBook }) => totalWordsPerBook)),
    readWords: Math.max(...sides.map(({ readWords }) => readWords)),
    startAt: Math.min(mine.startAt, other.startAt),
    endAt: completed ? Math.max(mine.endAt ?? 0, other.endAt ?? 0) : null,
    ...(resetAt && { resetAt }),
  }
}

type ReadWords = ActivityDay['publications'][string]

/** Words are only ever added, on the device that knows of less as well. */
const joinReadWords = (mine: ReadWords, other: ReadWords): ReadWords => ({
  readWords: Math.max(mine.readWords || 0, other.readWords || 0),
  changedAt: Math.max(mine.changedAt, other.changedAt),
})

function joinActivityDay(mine: ActivityDay, other: ActivityDay): ActivityDay {
  const isOtherLater = other.changedAt > mine.changedAt
  const later = isOtherLater ? other : mine
  const publications = mergeMaps({ join: joinReadWords }, mine.publications, other.publications, isOtherLater)
  const words = Object.values(publications).reduce((sum, { readWords }) => sum + (readWords || 0), 0)
  return { ...later, publications, ...summarizeActivityDay(later.goal, words) }
}

const activityDays: FieldJoin = (...sides) => {
  const days = listOf<ActivityDay>(({ date }) => date, { join: joinActivityDay })(...sides)
  return orderBy(days as ActivityDay[], ['date'], ['asc'])
}

/** A device that has only read on knows of no choice. */
const goalSettings: FieldJoin = (mine, other) => {
  const [own, others] = [mine, other] as (GoalSettings | undefined)[]
  const isChosen = own !== undefined && !isDefaultGoal(own)
  const isOtherChosen = others !== undefined && !isDefaultGoal(others)
  if (isChosen !== isOtherChosen) return isChosen ? mine : other
  return (others?.changedAt ?? 0) > (own?.changedAt ?? 0) ? other : mine
}

const progressRanges: FieldJoin = (mine, other) => mergeProgressRanges(toList(mine), toList(other))

const placeTimes = (documents: [mine: StoredDocument, other: StoredDocument]): number[] =>
  documents.map((side) => getPositionTime(side as BookProgressDocument))

/** Where the reader went last: a device that lay open elsewhere may have been written to since. */
const latestPlace: FieldJoin = (mine, other, isOtherLater, documents) =>
  isOtherLatest(placeTimes(documents), isOtherLater) ? other : mine

const latestPlaceTime: FieldJoin = (_mine, _other, _isOtherLater, documents) =>
  Math.max(...placeTimes(documents))

const dayWords: FieldJoin = (mine, other, _isOtherLater, documents) => {
  const [ranges = [], otherRanges = []] = documents.map((document) =>
    toList<StoredProgressRange>((document as BookProgressDocument).ranges),
  )
  return mergeDayWordCounts({ ranges, days: toMap(mine) }, { ranges: otherRanges, days: toMap(other) })
}

type TimedSettings = Record<string, { value: unknown; time?: number }>

/** Each setting has its own time: a device that changes one must not bring back the others as it knows them. */
const settingGroups: FieldJoin = (mine, other, isOtherLater, documents) => {
  const [timed = {}, otherTimed = {}] = [mine, other].map((groups, side) => {
    const { settingTimes } = documents[side] as UserSettingsDocument
    return mapValues(toMap<Record<string, unknown>>(groups), (settings, group): TimedSettings =>
      mapValues(settings, (value, key) => ({ value, time: settingTimes?.[group]?.[key] })),
    )
  })
  const join = (one: TimedSettings, another: TimedSettings): TimedSettings =>
    mergeMaps({ time: ({ time }) => time }, one, another, isOtherLater)
  const joined = mergeMaps({ join }, timed, otherTimed, isOtherLater)
  return mapValues(joined, (settings) => mapValues(settings, ({ value }) => value))
}

const settingTimes = mapOf<Record<string, number>>({
  join: (mine, other) => mergeMaps({ join: Math.max }, mine, other, undefined),
})

/** What each kind of document holds of entries that two devices may have added apart from each other. */
const entriesOf: Record<string, Record<string, FieldJoin>> = {
  usernotes: { notes: materials },
  tags: { values: materials },
  bookmarks: { bookmarks: materials },
  notehashtags: {
    noteHashtags: (mine, other, isOtherLater) => mergeHashtags(toList(mine), toList(other), isOtherLater),
  },
  RecentBook: {
    books: recentItems,
    studyGuides: recentItems,
    studyCourse: recentItems,
    studyClass: recentItems,
    compilations: recentItems,
  },
  FavouritePublications: { favouritePubsMap: favourites, removedAt: times },
  bookprogress: {
    ranges: progressRanges,
    readingArea: latestPlace,
    readingCurrentLocator: latestPlace,
    audioCurrentLocator: latestPlace,
    placeAt: latestPlaceTime,
    studyItemWordsCountByDates: dayWords,
  },
  libraryProgress: { progressSummary: mapOf({ join: joinProgress }) },
  userActivity: {
    activity: activityDays,
    settings: goalSettings,
  },
  Compilation: {
    items: compilationItems,
    removedItems: idList,
    orderedAt: latest,
    title: changedLast('title'),
    description: changedLast('description'),
    coverFileName: changedLast('coverFileName'),
    default: changedLast('default'),
    fieldTimes: times,
    sharingUrl: ofSharedSide('sharingUrl'),
    sharingId: ofSharedSide('sharingId'),
  },
  StudyClass: {
    teachers: mapOf<{ modifiedAt?: number }>({ time: getChangeTime }),
    students: mapOf<{ modifiedAt?: number }>({ time: getChangeTime }),
  },
  userSettings: {
    userSettings: settingGroups,
    settingTimes,
  },
}

const isOfType = <T extends StoredDocument>(document: StoredDocument, type: T['type']): document is T =>
  document.type === type

/** Sums and counts are made again from the joined entries. */
function countAgain(joined: StoredDocument, winner: StoredDocument, other: StoredDocument): void {
  if (isOfType<CompilationDocument>(joined, 'Compilation')) joined.selectionsCount = joined.items.length
  if (!isOfType<UserActivityDocument>(joined, 'userActivity')) return
  const [mine = [], theirs = []] = [winner, other].map((side) =>
    isOfType<UserActivityDocument>(side, 'userActivity') ? side.achievement.completedBooks : [],
  )
  const achievements = new UserAchievements(joined.achievement).calcAchievements(joined.activity)
  joined.achievement = achievements.setCompletedBooks(union(mine, theirs)).build()
}

function isLater(other: StoredDocument, mine: StoredDocument): IsOtherLater {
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
 * One document of two revisions that do not know each other, written on the winner. It depends on nothing but
 * the two, so all devices that join them write the same document and are done.
 */
export function mergeDocuments<T extends StoredDocument>(winner: T, other: T): T {
  const isOtherLater = isLater(other, winner)
  const joined = { ...(isOtherLater ? other : winner), _id: winner._id, _rev: winner._rev }
  for (const [name, join] of Object.entries(entriesOf[winner.type ?? ''] ?? {})) {
    const field = name as keyof T
    if (winner[field] === undefined && other[field] === undefined) continue
    Object.assign(joined, { [field]: join(winner[field], other[field], isOtherLater, [winner, other]) })
  }
  countAgain(joined, winner, other)
  return sortFields(joined)
}
