import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ExerciseType } from '@/core/constants/materials/ExerciseTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'

interface State {
  /** The store module of the current type of assessment, or "" until `initAssessmentStore` has been called. */
  storeName: '' | 'VocabularyAssessmentStore'
  /** True after the user's results have been refreshed for the first time. */
  isAssessmentHistoryActualized: boolean
  /** The timer of the next refresh. */
  intervalId: ReturnType<typeof setTimeout> | null
}

type Store = ActionStore<State>
type TestGetters = (typeof VocabularyAssessmentStore)['getters']

/** These getters return the value of the getter with the same name in the module `storeName`. */
const forwardedNames = [
  'getTestView',
  'getAssessmentLevelLabel',
  'getMaxLevel',
  'getMaxIntegerLevel',
  'isMaxBookLevel',
  'getMasteryLevel',
  'getUserBookLevel',
  'getPassedBookLevel',
  'isSuccessfullyPassed',
  'getCurrentQuestion',
  'isAnswerTaken',
  'getIsLastQuestion',
  'getQuestionsCountLabel',
  'getMinCorrectAnswersPerBookLevel',
  'getCorrectAnswersCountLabel',
  'getHeaderTitle',
  'getQuestionsCountPerBookLevel',
  'getFinishedLevelsUserResults',
  'getAllUserResults',
  'getLatestCompletedResult',
  'getCurrentTestType',
  'getImage',
  'getAudio',
] as const satisfies readonly (keyof TestGetters)[]

type ForwardingGetter<Name extends keyof TestGetters> = (
  state: State,
  store: ReadStore,
) => ReturnType<TestGetters[Name]> | undefined

/**
 * Creates a getter that returns the value of the getter `name` in the module `storeName`. Until `initAssessmentStore`
 * is called, the new getter returns undefined.
 */
const createForwardingGetter =
  <Name extends keyof TestGetters>(name: Name): ForwardingGetter<Name> =>
  (state, store) => {
    if (!state.storeName) return undefined
    return store.getters[`${state.storeName}/${name}`] as ReturnType<TestGetters[Name]>
  }

const forwardedGetters = Object.fromEntries(
  forwardedNames.map((name) => [name, createForwardingGetter(name)]),
) as {
  [Name in (typeof forwardedNames)[number]]: ForwardingGetter<Name>
}

const beginRefresh = createRequestTracker()

/**
 * Passes getters and actions on to the store module of the current type of assessment, so that components do not depend
 * on it. Until `initAssessmentStore` has chosen the type, these getters return undefined, and these actions do nothing.
 * Also refreshes the user's results regularly.
 */
export const AssessmentStore = {
  state: (): State => ({ storeName: '', isAssessmentHistoryActualized: false, intervalId: null }),
  getters: {
    ...forwardedGetters,
    getAssessmentSettings: createForwardingGetter('getSettings'),
    isAssessmentHistoryActualized: (state: State): boolean => state.isAssessmentHistoryActualized,
    /**
     * Whether the library invites the user to take the assessment. `getIsAssessmentAvailable` is only correct when the
     * user's results and the library, which contains the suggested books, have been loaded.
     */
    isSuggestedAssessmentBlockVisible: (state: State, store: ReadStore): boolean =>
      store.getters['ContextStore/isOnline'] &&
      state.isAssessmentHistoryActualized &&
      store.getters['ProgressStore/getIsAssessmentAvailable'] &&
      store.getters['LibraryStore/isManagePublicationsStateInit'](ManagePublicationsStates.LIBRARY),
    /**
     * Whether the user should take the assessment now. Despite its name, does not say whether the invitation is
     * visible. While this is false, the invitation has the CSS class "disabled", but a click still opens the
     * assessment.
     */
    isSuggestedAssessmentButtonVisible: (_state: State, store: ReadStore): boolean =>
      store.getters['ContextStore/isAssessmentAllowed'] &&
      store.getters['ProgressStore/getIsAssessmentAvailable'],
  },
  mutations: {
    setStoreName(state: State, storeName: State['storeName']): void {
      state.storeName = storeName
    },
    setIntervalId(state: State, intervalId: State['intervalId']): void {
      if (state.intervalId) clearTimeout(state.intervalId)
      state.intervalId = intervalId
    },
    setAssessmentHistoryActualized(state: State): void {
      state.isAssessmentHistoryActualized = true
    },
  },
  actions: {
    /**
     * Chooses the type of assessment, but does not start one: that is what `initAssessment` does. Always chooses the
     * vocabulary assessment, because there is no other type yet.
     */
    async initAssessmentStore(store: Store, _test: { testType: ExerciseType }): Promise<void> {
      store.commit('AssessmentStore/setStoreName', 'VocabularyAssessmentStore')
    },
    async initAssessment(store: Store): Promise<void> {
      if (store.state.storeName) await store.dispatch(`${store.state.storeName}/initAssessment`)
    },
    async initLatestResult(store: Store): Promise<void> {
      if (store.state.storeName) await store.dispatch(`${store.state.storeName}/initLatestResult`)
    },
    async fetchAllUserResults(store: Store): Promise<void> {
      if (store.state.storeName) await store.dispatch(`${store.state.storeName}/fetchAllUserResults`)
    },
    async clearAssessment(store: Store): Promise<void> {
      if (store.state.storeName) await store.dispatch(`${store.state.storeName}/clearAssessment`)
    },
    async processCorrectAnswer(store: Store): Promise<void> {
      if (store.state.storeName) await store.dispatch(`${store.state.storeName}/processCorrectAnswer`)
    },
    async processIncorrectAnswer(store: Store): Promise<void> {
      if (store.state.storeName) await store.dispatch(`${store.state.storeName}/processIncorrectAnswer`)
    },
    /** Ends an assessment that the user leaves early, and saves its result. */
    async finishAssessment(
      store: Store,
      end: { completed: boolean; completedMandatoryQuestions: boolean },
    ): Promise<void> {
      if (store.state.storeName)
        await store.dispatch(`${store.state.storeName}/finishAssessment`, { ...end, manualStop: true })
    },
    /** Refreshes the user's results now, and then regularly. */
    async startActualizeAssessmentHistory(store: Store): Promise<void> {
      const isNewest = beginRefresh()
      // Not `AssessmentStore/fetchAllUserResults`, which does nothing before `initAssessmentStore`.
      const refresh = () => store.dispatch('VocabularyAssessmentStore/fetchAllUserResults')
      await refresh()
      if (!isNewest()) return
      repeatEvery(
        AppConstants.UPDATE_ASSESSMENT_HISTORY_INTERVAL,
        () => void refresh(),
        (timer) => store.commit('AssessmentStore/setIntervalId', timer),
      )
      store.commit('AssessmentStore/setAssessmentHistoryActualized')
    },
    async stopActualizeAssessmentHistory(store: Store): Promise<void> {
      // If `startActualizeAssessmentHistory` is still loading the results, it must not create a timer afterwards.
      beginRefresh()
      store.commit('AssessmentStore/setIntervalId', null)
    },
  },
  onSignOut(store: AppStore): void {
    void store.dispatch('AssessmentStore/stopActualizeAssessmentHistory')
  },
}

declare module '@/core/store' {
  interface StoreModules {
    AssessmentStore: typeof AssessmentStore
  }
}
