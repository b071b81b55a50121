import { sortBy } from 'es-toolkit'
import { createFailureLogger } from '@/assessment/createFailureLogger'
import { HIGHEST_RESULT_LEVEL } from '@/assessment/levels/levelTables'
import type { AssessmentResult, LatestResult, UnsavedResult } from '@/assessment/results/AssessmentResult'
import { sendWaitingResults } from '@/assessment/results/waitingResults'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

export interface ResultsState {
  /** Null until the results have been loaded. */
  latestResult: LatestResult | null
  /** In the order in which the server lists them, normally the oldest first. */
  allUserResults: AssessmentResult[]
}

const logger = getLogger('VocabularyAssessmentStore')
const logFailure = createFailureLogger(logger, 'Unable to update the page after an assessment result:')
const { read, write } = createFieldAccessors<ResultsState>()

/** Whether the user has passed the last level. */
const isHighestResult = ({ completed, bookLevel }: LatestResult): boolean =>
  !!completed && bookLevel === HIGHEST_RESULT_LEVEL

/** Updates what depends on sent results: the suggested books, the library and the time until the next assessment. */
async function handleSentResults(store: AppStore, sent: UnsavedResult[]): Promise<void> {
  if (sent.some((result) => result.completedMandatoryQuestions)) {
    await PublicationsRequestService.generateSuggestions()
  }
  const reload = { managePublicationsState: ManagePublicationsStates.LIBRARY, forceRemote: true }
  await logFailure(store.dispatch('LibraryStore/reinitState', reload))
  await store.dispatch('VocabularyAssessmentStore/loadResults')
  await logFailure(store.dispatch('ProgressStore/retrieveSuggestionsProgress'))
}

/** Sends the results that the server does not have yet. Returns false if one of them could not be sent. */
export const sendResults = (store: AppStore): Promise<boolean> =>
  sendWaitingResults(
    () => store.getters['UserStore/getUserId'],
    (sent) => handleSentResults(store, sent),
  )

/**
 * The part of `VocabularyAssessmentStore` with the results that the server has saved. `waitingResults.ts` keeps those
 * that it does not have yet.
 */
export const savedResults = {
  state: (): ResultsState => ({ latestResult: null, allUserResults: [] }),
  getters: {
    getUserBookLevel: ({ latestResult }: ResultsState): number | undefined => latestResult?.bookLevel,
    isMaxBookLevel: ({ allUserResults }: ResultsState): boolean =>
      isHighestResult(sortBy(allUserResults, ['passedAt']).at(-1) ?? {}),
    getAllUserResults: read('allUserResults'),
    /** True after the results have been loaded, even if there are none. */
    areResultsKnown: ({ latestResult }: ResultsState): boolean => latestResult !== null,
    /** The results with which an assessment ended: a failed level, or the last level if it was passed. */
    getFinishedLevelsUserResults: ({ allUserResults }: ResultsState): AssessmentResult[] =>
      allUserResults.filter(
        (result) => isHighestResult(result) || (!result.completed && result.completedMandatoryQuestions),
      ),
    /** The latest result, even if the user failed the level. Undefined if they have no results. */
    getLatestCompletedResult: ({ latestResult, allUserResults }: ResultsState): LatestResult | undefined =>
      latestResult?.passedAt ? latestResult : allUserResults.at(-1),
  },
  mutations: {
    setLatestResult: write('latestResult'),
    setAllUserResults(state: ResultsState, results: AssessmentResult[]): void {
      state.allUserResults = results
      state.latestResult = results.at(-1) ?? {}
    },
    clearResults(state: ResultsState): void {
      Object.assign(state, { latestResult: null, allUserResults: [] })
    },
  },
  actions: {
    /** Loads only the latest result, which is enough to start an assessment. */
    async initLatestResult(store: AppStore): Promise<void> {
      const latest = await requestForCurrentUser(store, VocabularyAssessmentService.getLatestUserResult)
      if (latest) store.commit('VocabularyAssessmentStore/setLatestResult', latest)
    },
    /** Loads the results that the server has. */
    async loadResults(store: AppStore): Promise<void> {
      const results = await requestForCurrentUser(store, VocabularyAssessmentService.getAllUserResults)
      if (results) store.commit('VocabularyAssessmentStore/setAllUserResults', results)
    },
    /**
     * Like `loadResults`, but first sends results that the server does not have yet, so that the list contains them.
     */
    async fetchAllUserResults(store: AppStore): Promise<void> {
      await sendResults(store)
      await store.dispatch('VocabularyAssessmentStore/loadResults')
    },
  },
}
