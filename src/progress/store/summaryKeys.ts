import { sumBy } from 'es-toolkit'
import { firstVisit } from '@/core/firstVisit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, ReadStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import {
  estimateHoursReadingTime,
  estimateMinutesReadingTime,
  estimateNotRoundedHoursReadingTime,
} from '@/core/utilities/readingTime'
import type { ActivityDay, LibraryProgressDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import {
  createProgressSummary,
  type PublicationProgressSummary,
  type StoredProgressSummary,
} from '@/library/records/PublicationProgressSummary'
import type { ProgressState } from '@/progress/store/ProgressState'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

type Store = ActionStore<ProgressState>
type Summary = Record<string, StoredProgressSummary>
export type StoredSummary = Pick<LibraryProgressDocument, 'progressSummary'>

/** Numbers of words, added up for all suggested books. */
interface SuggestionSetSums {
  totalWordInSuggestionSet: number
  readWordsInSuggestionSet: number
}

/** How long the user has to read in the suggested books before the next assessment. */
const ASSESSMENT_HOURS = 5

/** In ms. After this time, a book is opened even if the user's progress is not loaded yet. */
export const OPENING_TIMEOUT = 1000

const logger = getLogger('ProgressStore')

/** Adds to each completed publication the number of days on which the user has read in it. */
export function addReadingDays(summary: Summary, days: readonly ActivityDay[]): Summary {
  const result = { ...summary }
  for (const [id, entry] of Object.entries(summary)) {
    if (!entry.completed) continue
    const readingDays = days.filter(({ publications }) => Object.hasOwn(publications, id)).length
    result[id] = { ...entry, readingDaysAmount: (entry.readingDaysAmount ?? 0) + readingDays }
  }
  return result
}

/** Returns undefined until the suggested books and the user's progress are loaded. */
function countWordsInSuggestedBooks(state: ProgressState, store: ReadStore): SuggestionSetSums | undefined {
  const { progressSummary, suggestionsProgressData } = state
  const books = store.getters['LibraryStore/getSuggestedBooks']
  if (!books || !progressSummary) return undefined
  const startedBooks = books.filter(({ id }) => id in progressSummary)
  return {
    // The catalogue and the user's progress can have different word counts for the same book.
    totalWordInSuggestionSet: Math.max(
      sumBy(books, ({ wordsCount }) => Number(wordsCount) || 0),
      sumBy(startedBooks, ({ id }) => progressSummary[id]?.totalWords ?? 0),
    ),
    readWordsInSuggestionSet: sumBy(startedBooks, ({ id }) => suggestionsProgressData[id]?.readWords ?? 0),
  }
}

/** Returns undefined if the request fails or another user has signed in since. The store must then stay as it is. */
const fetchSummary = async (store: Store): Promise<Summary | undefined> => {
  const userId = store.getters['UserStore/getUserId']
  const response = await requestForCurrentUser(store, () =>
    RequestService.request<StoredSummary>('get', 'UserProgress', 'libraryProgress', { userId }),
  )
  return response?.ok ? (response.data?.progressSummary ?? {}) : undefined
}

/** The user's progress in all publications. In names, the "suggestion set" consists of the suggested books. */
export const summaryGetters = {
  getPublicationProgress:
    ({ progressSummary }: ProgressState) =>
    (publicationId: string): PublicationProgressSummary =>
      progressSummary?.[publicationId] ?? createProgressSummary(),
  /** Whether the user has read enough in the suggested books for the next assessment. True if there are none. */
  getIsAssessmentAvailable: (_state: ProgressState, store: ReadStore): boolean => {
    const { getters } = store
    if (!getters['LibraryStore/getSuggestedBooks']?.length) return true
    const hoursPassed = getters['ProgressStore/getHoursPassedInSuggestionSet'] ?? 0
    return getters['ProgressStore/getHoursRemainingInSuggestionsSet'] === 0 || hoursPassed >= ASSESSMENT_HOURS
  },
  /**
   * How long the user has read in the suggested books since the last assessment. Null until `progressSummary` is
   * loaded, and 0 as long as only `suggestionsProgressData` is missing.
   */
  getMinutesPassedInSuggestionSet: (state: ProgressState, store: ReadStore): number | null => {
    const sums = countWordsInSuggestedBooks(state, store)
    return sums ? estimateMinutesReadingTime(sums.readWordsInSuggestionSet) : null
  },
  /** The same time in whole hours. */
  getHoursPassedInSuggestionSet: (state: ProgressState, store: ReadStore): number | null => {
    const sums = countWordsInSuggestedBooks(state, store)
    return sums ? estimateHoursReadingTime(sums.readWordsInSuggestionSet) : null
  },
  /** How long the user still has to read in the suggested books before the next assessment. */
  getHoursRemainingBeforeAssessment: (state: ProgressState, store: ReadStore): number => {
    const words = countWordsInSuggestedBooks(state, store)?.readWordsInSuggestionSet ?? 0
    return Math.max(ASSESSMENT_HOURS - estimateNotRoundedHoursReadingTime(words), 0)
  },
  /** How long it takes to read the rest of the suggested books. Null until the user has read in them. */
  getHoursRemainingInSuggestionsSet: (state: ProgressState, store: ReadStore): number | null => {
    const sums = countWordsInSuggestedBooks(state, store)
    if (!sums?.readWordsInSuggestionSet) return null
    const words = sums.totalWordInSuggestionSet - sums.readWordsInSuggestionSet
    return estimateHoursReadingTime(Math.max(words, 0))
  },
}

export const summaryMutations = {
  setLibraryProgress(state: ProgressState, summary: Summary): void {
    const entries = Object.entries(summary).map(([id, entry]) => [id, createProgressSummary(entry)])
    state.progressSummary = Object.fromEntries(entries) as Record<string, PublicationProgressSummary>
  },
  setSuggestionsProgressData(state: ProgressState, words: ProgressState['suggestionsProgressData']): void {
    state.suggestionsProgressData = words
  },
}

export const summaryActions = {
  /** Stores the summary from the given document. If there is none, fetches the user's summary and stores that. */
  async fillLibraryProgress(store: Store, document?: StoredSummary): Promise<void> {
    const summary = document?.progressSummary ?? (await fetchSummary(store))
    if (!summary) return
    const days = store.getters['ActivityStore/getUserActivity']()
    store.commit('ProgressStore/setLibraryProgress', addReadingDays(summary, days))
  },
  /** Returns the user's progress in a publication; 0 % if it can't be loaded in time. */
  async fetchProgressSummaryByPublicationId(
    store: Store,
    { publicationId }: { publicationId: string },
  ): Promise<StoredProgressSummary & { readPercent: number }> {
    if (firstVisit.isActive()) return { readPercent: 0 }
    const fetching = fetchSummary(store).catch((error: unknown) => {
      logger.warn(`Get error on fetch progress summary by publicationId ${error}`)
    })
    const summary = await Promise.race([fetching, PromiseUtils.wait(OPENING_TIMEOUT)])
    return { readPercent: 0, ...summary?.[publicationId] }
  },
  /** Loads how many words were read in the suggested books since the last assessment. */
  async retrieveSuggestionsProgress(store: Store): Promise<void> {
    const { getters } = store
    if (!getters['VocabularyAssessmentStore/areResultsKnown']) {
      // `fetchAllUserResults` can't be used here: it uploads waiting results, and the upload waits for this action.
      await store.dispatch('VocabularyAssessmentStore/loadResults')
    }
    const response = await requestForCurrentUser(store, () =>
      RequestService.request<ProgressState['suggestionsProgressData']>(
        'get',
        'SuggestionsProgress',
        'suggestionsProgress',
        {
          suggestionIds: getters['LibraryStore/getSuggestedBooks'].map(({ id }) => id),
          userId: getters['UserStore/getUserId'],
          dateFrom: getters['VocabularyAssessmentStore/getLatestCompletedResult']?.passedAt ?? Date.now(),
        },
      ),
    )
    if (response?.ok) store.commit('ProgressStore/setSuggestionsProgressData', response.data ?? {})
  },
}
