import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ExerciseType } from '@/core/constants/materials/ExerciseTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'

interface State {
  /** Of the test in use; "" until one was chosen. */
  storeName: '' | 'VocabularyAssessmentStore'
  isAssessmentHistoryActualized: boolean
  intervalId: ReturnType<typeof setTimeout> | null
}

type Store = ActionStore<State>
type TestGetters = (typeof VocabularyAssessmentStore)['getters']

const forwardedKeys = [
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

type Forwarded<Key extends keyof TestGetters> = (
  state: State,
  store: ReadStore,
) => ReturnType<TestGetters[Key]> | undefined

/** Nothing until a test was chosen. */
const forward =
  <Key extends keyof TestGetters>(key: Key): Forwarded<Key> =>
  (state, store) =>
    state.storeName ? (store.getters[`${state.storeName}/${key}`] as ReturnType<TestGetters[Key]>) : undefined

const forwardedGetters = Object.fromEntries(forwardedKeys.map((key) => [key, forward(key)])) as {
  [Key in (typeof forwardedKeys)[number]]: Forwarded<Key>
}

const beginRefresh = createRequestTracker()

/** By which screens use a test without knowing whose it is, and the refresh of its history. */
export const AssessmentStore = {
  state: (): State => ({ storeName: '', isAssessmentHistoryActualized: false, intervalId: null }),
  getters: {
    ...forwardedGetters,
    getAssessmentSettings: forward('getSettings'),
    isAssessmentHistoryActualized: (state: State): boolean => state.isAssessmentHistoryActualized,
    isSuggestedAssessmentBlockVisible: (state: State, store: ReadStore): boolean =>
      store.getters['ContextStore/isOnline'] &&
      state.isAssessmentHistoryActualized &&
      store.getters['ProgressStore/getIsAssessmentAvailable'] &&
      store.getters['LibraryStore/isManagePublicationsStateInit'](ManagePublicationsStates.LIBRARY),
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
    /** There is one test so far, whatever is asked for. */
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
    /** The reader stops the test himself. */
    async finishAssessment(
      store: Store,
      end: { completed: boolean; completedMandatoryQuestions: boolean },
    ): Promise<void> {
      if (store.state.storeName)
        await store.dispatch(`${store.state.storeName}/finishAssessment`, { ...end, manualStop: true })
    },
    async startActualizeAssessmentHistory(store: Store): Promise<void> {
      const isNewest = beginRefresh()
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
