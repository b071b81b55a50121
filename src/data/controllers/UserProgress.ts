/*
 * Saves, resets and reads reading progress in three records: one for the single book, one summary
 * of the user's library and one for the daily activity. Saving goes through them in this order,
 * because each step needs the result of an earlier one. A reset changes only the first two, and
 * they do not depend on each other, so they run in parallel. Nothing is kept here between calls:
 * all state is in the `userRW` database.
 */
import { sumBy } from 'es-toolkit'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { WriteResult } from '@/data/agent/AgentDatabase'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import {
  LibraryProgressDao,
  type LibraryProgressRecord,
} from '@/data/controllers/progress/LibraryProgressDao'
import type { UserActivity } from '@/data/controllers/progress/recalculateActivity'
import { UserActivityDao } from '@/data/controllers/progress/UserActivityDao'
import { UserProgressDao, type BookProgress } from '@/data/controllers/progress/UserProgressDao'
import type { BookProgressDocument, GoalSettings } from '@/data/documents/UserDocuments'

interface PublicationRequest {
  publicationId: string
  /**
   * Saving and reading accept only `PublicationTypes.BOOK`. Other values make the call fail.
   */
  type: string
}

interface SaveRequest extends PublicationRequest {
  progressData: BookProgress
  /** `wordsCount` is the length of the book. */
  summaryData: { userId: string; wordsCount?: number }
}

interface UserRequest {
  userId: string
}

/**
 * Must be called before the first database access, so that a wrong type leaves nothing half saved.
 */
function requireBook(type: string, action: string): void {
  if (type !== PublicationTypes.BOOK) throw new Error(`Unknown publication type in ${action} - ${type}`)
}

/** Returns a percentage with two decimals, or 0 if the length of the book is unknown. */
const getPercent = (readWords: number, wordsCount = 0): number =>
  wordsCount ? Math.round((readWords / wordsCount) * 10000) / 100 : 0

/** The user's reading progress, daily activity and goals. */
export const UserProgress = {
  // For example, ranges of 300 and 200 words, the second one ignored, in a book of 900 words give
  // 300 read words and 33.33 percent.
  async saveProgress(
    { publicationId, type, progressData, summaryData }: SaveRequest,
    { userRW }: DocumentContext,
  ): Promise<[BookProgressDocument, LibraryProgressRecord, UserActivity]> {
    requireBook(type, 'saveProgress')
    // An unknown length is passed on as 0, which also makes the percentage 0.
    const { userId, wordsCount = 0 } = summaryData
    // Returns the progress merged with that of other devices, so the words are counted after this.
    const bookProgress = await UserProgressDao.updateBookProgress(userRW, publicationId, progressData)
    // Ignored ranges were reset by the user.
    const readWords = sumBy(bookProgress.ranges, ({ ignore, wordsCount: words }) => (ignore ? 0 : words))
    // The percentage can be above 100 at this point, as with 30 read words in a book of 20. It is
    // limited later, in the update of the library progress.
    const libraryProgress = await LibraryProgressDao.updatePublicationProgress(
      userRW,
      userId,
      publicationId,
      { readPercent: getPercent(readWords, wordsCount), totalWordsPerBook: wordsCount, readWords },
    )
    // Takes the daily counts from the merged document and not from the request, or words from
    // other devices would be missing. The summary must already include this save.
    const activity = await UserActivityDao.updateActivity(userRW, userId, {
      publicationId,
      wordsByDate: bookProgress.studyItemWordsCountByDates,
      progressSummary: libraryProgress.progressSummary,
    })
    // Callers take the results by position, so their order is part of the contract.
    return [bookProgress, libraryProgress, activity]
  },

  /** Does not change the activity: what the user has read still counts for the daily goals. */
  resetBookProgress: (
    { publicationId, userId }: { publicationId: string; userId: string },
    { userRW }: DocumentContext,
  ): Promise<[WriteResult | undefined, LibraryProgressRecord]> =>
    Promise.all([
      UserProgressDao.resetBookProgress(userRW, publicationId),
      LibraryProgressDao.updatePublicationProgress(userRW, userId, publicationId, {
        readPercent: 0,
        totalWordsPerBook: 0,
        readWords: 0,
        isReset: true,
      }),
    ]),

  // Returns the whole activity, not just the settings.
  updateActivitySettings: (
    { userId, settings }: UserRequest & { settings: GoalSettings },
    { userRW }: DocumentContext,
  ): Promise<UserActivity> => UserActivityDao.updateActivitySettings(userRW, userId, settings),

  // A book that was reset still has a document: its ranges are there, marked with `ignore`.
  async getProgress(
    { publicationId, type }: PublicationRequest,
    { userRW }: DocumentContext,
  ): Promise<BookProgressDocument | undefined> {
    requireBook(type, 'getProgress')
    return UserProgressDao.getBookProgress(userRW, publicationId)
  },

  libraryProgress: ({ userId }: UserRequest, { userRW }: DocumentContext): Promise<LibraryProgressRecord> =>
    LibraryProgressDao.getLibraryProgress(userRW, userId),

  // Until the user has chosen settings, the result contains default ones with `isDefault` set.
  userActivity: ({ userId }: UserRequest, { userRW }: DocumentContext): Promise<UserActivity> =>
    UserActivityDao.getActivity(userRW, userId),
}
