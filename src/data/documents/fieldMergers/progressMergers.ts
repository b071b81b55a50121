import {
  createMapMerger,
  isOtherFieldLater,
  toList,
  toMap,
  type Documents,
  type FieldMerger,
} from '@/data/documents/fieldMergers/FieldMerger'
import { getPositionTime } from '@/data/documents/getPositionTime'
import { mergeDayWordCounts, mergeProgressRanges } from '@/data/documents/mergeBookProgress'
import type {
  BookProgressDocument,
  LibraryProgressEntry,
  StoredProgressRange,
} from '@/data/documents/UserDocuments'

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

export const bookProgressMergers: Record<string, FieldMerger> = {
  ranges: mergeRanges,
  readingArea: chooseLatestPosition,
  readingCurrentLocator: chooseLatestPosition,
  audioCurrentLocator: chooseLatestPosition,
  placeAt: chooseLatestPositionTime,
  studyItemWordsCountByDates: mergeWordCounts,
}

/**
 * Merges the progress in one publication. Chooses the higher percentage and numbers of words, because reading only adds
 * to them. Progress from before the last reset does not count, but a completed publication stays completed.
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

export const libraryProgressMergers: Record<string, FieldMerger> = {
  progressSummary: createMapMerger({ merge: mergeLibraryProgress }),
}
