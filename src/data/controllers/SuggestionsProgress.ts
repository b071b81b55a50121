/*
 * Loads the progress documents of the suggested books, keeps the ranges from the start time on and
 * adds up their words. The sums are returned in an object with the publication ids as keys.
 */
import { sumBy } from 'es-toolkit'
import { DateUtils } from '@/core/utilities/DateUtils'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { UserProgressDao } from '@/data/controllers/progress/UserProgressDao'
import { documentIds } from '@/data/documents/documentIds'
import { getStoredList } from '@/data/documents/getStoredList'

interface SuggestionsRequest {
  suggestionIds: string[]
  dateFrom: number | string
}

/**
 * How many words of suggested books the user has read since a date, even if they have reset the progress since then.
 */
export const SuggestionsProgress = {
  async suggestionsProgress(
    { suggestionIds, dateFrom }: SuggestionsRequest,
    { userRW }: DocumentContext,
  ): Promise<Record<string, { readWords: number }>> {
    const start = DateUtils.get(dateFrom).valueOf()
    const rows = await UserProgressDao.getProgressForBookIds(userRW, suggestionIds)
    const progress = rows.flatMap(({ id, doc }) => {
      // A row without an id adds no entry, so callers must expect missing keys.
      if (!id) return []
      const ranges = getStoredList(doc ?? undefined, doc?.ranges)
      // Ranges marked `ignore` are kept on purpose: they hold the words from before a reset. A
      // range exactly at `start` counts too.
      const recent = ranges.filter(({ date }) => DateUtils.get(date).valueOf() >= start)
      // Cuts off the prefix by its length: `bookprogress-a` becomes `a`.
      const publicationId = id.slice(documentIds.bookProgress('').length)
      return [[publicationId, { readWords: sumBy(recent, ({ wordsCount }) => wordsCount) }]]
    })
    return Object.fromEntries(progress)
  },
}
