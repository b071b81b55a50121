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
  type SummaryEntry,
} from '@/library/records/PublicationProgressSummary'
import type { ProgressState } from '@/progress/store/ProgressState'
import { loadForUser } from '@/session/loadForUser'

type Store = ActionStore<ProgressState>
type Summary = Record<string, SummaryEntry>
type StoredSummary = Pick<LibraryProgressDocument, 'progressSummary'>

interface SuggestionSetSums {
  totalWordInSuggestionSet: number
  readWordsInSuggestionSet: number
}

/** What has to be read of the suggested books before the next assessment. */
const ASSESSMENT_HOURS = 5

/** In ms; nobody waits longer for a book to open. */
export const OPENING_PATIENCE = 1000

const logger = getLogger('ProgressStore')

/** On how many days something was read of each completed publication. */
export function countReadingDays(summary: Summary, days: readonly ActivityDay[]): Summary {
  const counted = { ...summary }
  for (const [id, entry] of Object.entries(summary)) {
    if (!entry.completed) continue
    const readingDays = days.filter(({ publications }) => Object.hasOwn(publications, id)).length
    counted[id] = { ...entry, readingDaysAmount: (entry.readingDaysAmount ?? 0) + readingDays }
  }
  return counted
}

/** Absent until the user's progress is known. */
function calcSuggestionSetSums(state: ProgressState, store: ReadStore): SuggestionSetSums | undefined {
  const { progressSummary, suggestionsProgressData } = state
  const books = store.getters['LibraryStore/getSuggestedBooks']
  if (!books || !progressSummary) return undefined
  if (!Object.keys(progressSummary).length) {
    return { totalWordInSuggestionSet: 0, readWordsInSuggestionSet: 0 }
  }
  const begun = books.filter(({ id }) => id in progressSummary)
  return {
    totalWordInSuggestionSet: Math.max(
      sumBy(books, ({ wordsCount }) => Number(wordsCount) || 0),
      sumBy(begun, ({ id }) => progressSummary[id]?.totalWords ?? 0),
    ),
    readWordsInSuggestionSet: sumBy(begun, ({ id }) => suggestionsProgressData[id]?.readWords ?? 0),
  }
}

/** Nothing when nobody answers: then what is known stays. */
const requestSummary = async (store: Store): Promise<Summary | undefined> => {
  const userId = store.getters['UserStore/getUserId']
  const answer = await loadForUser(store, () =>
    RequestService.request<StoredSummary>('get', 'UserProgress', 'libraryProgress', { userId }),
  )
  return answer?.ok ? (answer.data?.progressSummary ?? {}) : undefined
}

/** How far the user is in all publications. */
export const summaryGetters = {
  getPublicationProgress:
    ({ progressSummary }: ProgressState) =>
    (publicationId: string): PublicationProgressSummary =>
      progressSummary?.[publicationId] ?? createProgressSummary(),
  getIsAssessmentAvailable: (_state: ProgressState, store: ReadStore): boolean => {
    const { getters } = store
    if (!getters['LibraryStore/getSuggestedBooks']?.length) return true
    const passed = getters['ProgressStore/getHoursPassedInSuggestionSet'] ?? 0
    return getters['ProgressStore/getHoursRemainingInSuggestionsSet'] === 0 || passed >= ASSESSMENT_HOURS
  },
  getMinutesPassedInSuggestionSet: (state: ProgressState, store: ReadStore): number | null => {
    const sums = calcSuggestionSetSums(state, store)
    return sums ? estimateMinutesReadingTime(sums.readWordsInSuggestionSet) : null
  },
  getHoursPassedInSuggestionSet: (state: ProgressState, store: ReadStore): number | null => {
    const sums = calcSuggestionSetSums(state, store)
    return sums ? estimateHoursReadingTime(sums.readWordsInSuggestionSet) : null
  },
  getHoursRemainingBeforeAssessment: (state: ProgressState, store: ReadStore): number => {
    const words = calcSuggestionSetSums(state, store)?.readWordsInSuggestionSet ?? 0
    return Math.max(ASSESSMENT_HOURS - estimateNotRoundedHoursReadingTime(words), 0)
  },
  getHoursRemainingInSuggestionsSet: (state: ProgressState, store: ReadStore): number | null => {
    const sums = calcSuggestionSetSums(state, store)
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
  /** Without a document it is asked for. */
  async fillLibraryProgress(store: Store, document?: StoredSummary): Promise<void> {
    const summary = document?.progressSummary ?? (await requestSummary(store))
    if (!summary) return
    const days = store.getters['ActivityStore/getUserActivity']()
    store.commit('ProgressStore/setLibraryProgress', countReadingDays(summary, days))
  },
  async fetchProgressSummaryByPublicationId(
    store: Store,
    { publicationId }: { publicationId: string },
  ): Promise<SummaryEntry & { readPercent: number }> {
    if (firstVisit.isNow()) return { readPercent: 0 }
    const asking = requestSummary(store).catch((error: unknown) => {
      logger.warn(`Get error on fetch progress summary by publicationId ${error}`)
    })
    const summary = await Promise.race([asking, PromiseUtils.wait(OPENING_PATIENCE)])
    return { readPercent: 0, ...summary?.[publicationId] }
  },
  /** The words that were read in the suggested books since the last assessment. */
  async retrieveSuggestionsProgress(store: Store): Promise<void> {
    const { getters } = store
    if (!getters['VocabularyAssessmentStore/areResultsKnown']) {
      await store.dispatch('VocabularyAssessmentStore/loadResults')
    }
    const { ok, data } = await RequestService.request<ProgressState['suggestionsProgressData']>(
      'get',
      'SuggestionsProgress',
      'suggestionsProgress',
      {
        suggestionIds: getters['LibraryStore/getSuggestedBooks'].map(({ id }) => id),
        userId: getters['UserStore/getUserId'],
        dateFrom: getters['VocabularyAssessmentStore/getLatestCompletedResult']?.passedAt ?? Date.now(),
      },
    )
    if (ok) store.commit('ProgressStore/setSuggestionsProgressData', data ?? {})
  },
}
