import { sortBy } from 'es-toolkit'
import type { AssessmentState } from '@/assessment/AssessmentStates'
import {
  type AssessmentProgress,
  addAnswer,
  getQuestionCount,
  getPassMark,
  createResult,
  getNextCorpusLevel,
  getDisplayedLevel,
  isAssessmentOver,
  createProgress,
  calculateBookLevel,
} from '@/assessment/levels/AssessmentProgress'
import { MAX_BOOK_LEVEL, TOP_OF_SCALE } from '@/assessment/levels/levelTables'
import { fetchQuestionsWithRetries, fetchQuestions } from '@/assessment/levels/fetchQuestions'
import type { TestQuestionView } from '@/assessment/levels/TestQuestionView'
import type { AssessmentResult, UnsavedResult, LatestResult } from '@/assessment/results/AssessmentResult'
import {
  addWaitingResult,
  sendWaitingResults,
  WAITING_RESULTS_KEY,
} from '@/assessment/results/waitingResults'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { ExerciseTypes } from '@/core/constants/materials/ExerciseTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { PublicationsRequestService } from '@/library/PublicationsRequestService'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

interface TestState {
  climb: AssessmentProgress
  /** Those of the words' present level. */
  questions: TestQuestionView[]
  /** Of the question that is shown. */
  position: number
  /** The next question is not there yet. */
  isAnswerTaken: boolean
  isAssessmentInProgress: boolean
  assessmentPageHeader: { title?: string }
  currentAssessmentState: AssessmentState | null
}

interface State extends TestState {
  /** Null until it was loaded. */
  latestResult: LatestResult | null
  allUserResults: AssessmentResult[]
  /** Another one with each test that begins or is left: late answers belong to the test before. */
  testNumber: number
}

type Store = ActionStore<State>
type TestEnd = Pick<UnsavedResult, 'completed' | 'completedMandatoryQuestions'>

const logger = getLogger('VocabularyAssessmentStore')
const { read, write } = createFieldAccessors<State>()

const createTest = (): TestState => ({
  climb: createProgress(),
  questions: [],
  position: 0,
  isAnswerTaken: false,
  isAssessmentInProgress: false,
  assessmentPageHeader: {},
  currentAssessmentState: null,
})

/** How a question set is played. */
const settings = {
  /** In ms, as the next one. */
  timeForAnswer: 30_000,
  delayBeforeNextQuestion: 1000,
  isWithTimer: true,
  isShownProgressInsidePopup: false,
  isShownAssessmentProgress: true,
}

const isTop = ({ completed, bookLevel }: LatestResult): boolean => !!completed && bookLevel === TOP_OF_SCALE

const noSource = (_fileId: string): string => ''

/** Tells whether the test that is going on now still does. */
function followTest({ state }: Store): () => boolean {
  const { testNumber } = state
  return () => state.testNumber === testNumber
}

const attempt = (step: Promise<unknown>): Promise<unknown> =>
  step.catch((error) => logger.error('What follows a result failed:', error))

/** The suggestions, the library and the retake rule go by the latest result. */
async function followResults(store: AppStore, sent: UnsavedResult[]): Promise<void> {
  if (sent.some((result) => result.completedMandatoryQuestions)) {
    await PublicationsRequestService.generateSuggestions()
  }
  const reload = { managePublicationsState: ManagePublicationsStates.LIBRARY, forceRemote: true }
  await attempt(store.dispatch('LibraryStore/reinitState', reload))
  await store.dispatch('VocabularyAssessmentStore/loadResults')
  await attempt(store.dispatch('ProgressStore/retrieveSuggestionsProgress'))
}

const sendResults = (store: AppStore): Promise<boolean> =>
  sendWaitingResults(store.getters['UserStore/getUserId'], (sent) => followResults(store, sent))

async function answer(store: Store, isCorrect: boolean): Promise<void> {
  if (store.state.isAnswerTaken) return
  const isGoingOn = followTest(store)
  store.commit('VocabularyAssessmentStore/countAnswer', isCorrect)
  const { climb, questions, position } = store.state
  const isUsedUp = position + 1 === questions.length
  if (climb.outcome) {
    const end = { completed: climb.outcome === 'passed', completedMandatoryQuestions: true }
    void store.dispatch('VocabularyAssessmentStore/finishAssessment', end)
  }
  if (isAssessmentOver(climb)) store.commit('VocabularyAssessmentStore/setQuestions', { questions: [] })
  else if (climb.outcome || isUsedUp) {
    const corpusLevel = getNextCorpusLevel(climb)
    const next = await fetchQuestionsWithRetries(corpusLevel, isGoingOn, () => {
      const text = localize('AssessmentPlayer.internetError.label')
      void store.dispatch('ManagePopupStore/openErrorToaster', { text })
    })
    if (next) store.commit('VocabularyAssessmentStore/setQuestions', { questions: next, corpusLevel })
  } else store.commit('VocabularyAssessmentStore/showNextQuestion')
}

/** The test that finds a reader's level by the words that he knows, and what it has found so far. */
export const VocabularyAssessmentStore = {
  state: (): State => ({ ...createTest(), latestResult: null, allUserResults: [], testNumber: 0 }),
  keysToStay: [WAITING_RESULTS_KEY],
  getters: {
    getSettings: (): typeof settings => settings,
    getCurrentTestType: (): string => ExerciseTypes.VOCABULARY_ASSESSMENT,
    getTestView: ({
      questions,
    }: State): { testQuestions: TestQuestionView[]; testQuestionsCount: number } => ({
      testQuestions: questions,
      testQuestionsCount: questions.length,
    }),
    getCurrentQuestion: ({ questions, position }: State): TestQuestionView | undefined => questions[position],
    isAnswerTaken: read('isAnswerTaken'),
    getIsLastQuestion: ({ climb }: State): boolean => isAssessmentOver(climb),
    getQuestionsCountLabel: ({ climb }: State): string => {
      const count = getQuestionCount(climb)
      return `${isAssessmentOver(climb) ? count : climb.answers}/${count}`
    },
    getCorrectAnswersCountLabel: ({ climb }: State): string =>
      `${climb.correctAnswers} / ${getQuestionCount(climb)}`,
    getHeaderTitle: (): string => localize('VocabularyAssessment.title'),
    getImage: () => noSource,
    getAudio: () => noSource,
    getUserBookLevel: ({ latestResult }: State): number | undefined => latestResult?.bookLevel,
    getPassedBookLevel: ({ climb }: State): number => getDisplayedLevel(climb),
    getMasteryLevel: ({ climb }: State): number => climb.masteryLevel,
    isSuccessfullyPassed: ({ climb }: State): boolean => climb.bookLevel > climb.startBookLevel,
    getAssessmentLevelLabel: ({ climb }: State): string => `${getDisplayedLevel(climb)}/${MAX_BOOK_LEVEL}`,
    getMinCorrectAnswersPerBookLevel: ({ climb }: State): number => getPassMark(climb),
    getMaxLevel: (): number => TOP_OF_SCALE,
    getMaxIntegerLevel: (): number => MAX_BOOK_LEVEL,
    isMaxBookLevel: ({ allUserResults }: State): boolean =>
      isTop(sortBy(allUserResults, ['passedAt']).at(-1) ?? {}),
    getIsEndOfLevel: ({ climb }: State): boolean => climb.outcome !== undefined,
    getCalculatedBookLevel: ({ climb }: State): number => calculateBookLevel(climb),
    getQuestionsCountPerBookLevel: ({ climb }: State): number => getQuestionCount(climb),
    getAllUserResults: read('allUserResults'),
    /** Also that there are none. */
    areResultsKnown: ({ latestResult }: State): boolean => latestResult !== null,
    /** Those that ended a test. */
    getFinishedLevelsUserResults: ({ allUserResults }: State): AssessmentResult[] =>
      allUserResults.filter(
        (result) => isTop(result) || (!result.completed && result.completedMandatoryQuestions),
      ),
    /** Absent for a reader without results. */
    getLatestCompletedResult: ({ latestResult, allUserResults }: State): LatestResult | undefined =>
      latestResult?.passedAt ? latestResult : allUserResults.at(-1),
    getAssessmentPageHeader: read('assessmentPageHeader'),
    getCurrentAssessmentState: read('currentAssessmentState'),
  },
  mutations: {
    startClimb(state: State, bookLevel?: number): void {
      Object.assign(state, createTest(), {
        climb: createProgress(bookLevel),
        assessmentPageHeader: state.assessmentPageHeader,
        currentAssessmentState: state.currentAssessmentState,
        testNumber: state.testNumber + 1,
      })
    },
    countAnswer(state: State, isCorrect: boolean): void {
      state.climb = addAnswer(state.climb, isCorrect)
      state.isAnswerTaken = true
    },
    setQuestions(
      state: State,
      {
        questions,
        corpusLevel = state.climb.corpusLevel,
      }: { questions: TestQuestionView[]; corpusLevel?: number },
    ): void {
      state.climb = { ...state.climb, corpusLevel }
      state.questions = questions
      state.position = 0
      state.isAnswerTaken = false
    },
    showNextQuestion(state: State): void {
      state.position += 1
      state.isAnswerTaken = false
    },
    setIsAssessmentInProgress: write('isAssessmentInProgress'),
    setAssessmentPageHeader(state: State, header: { title?: string } | null): void {
      state.assessmentPageHeader = header ?? {}
    },
    setCurrentAssessmentState: write('currentAssessmentState'),
    setLatestResult: write('latestResult'),
    /** The last of them is the latest. */
    setAllUserResults(state: State, results: AssessmentResult[]): void {
      state.allUserResults = results
      state.latestResult = results.at(-1) ?? {}
    },
    clearTest(state: State): void {
      Object.assign(state, createTest(), { testNumber: state.testNumber + 1 })
    },
    clearResults(state: State): void {
      Object.assign(state, { latestResult: null, allUserResults: [] })
    },
  },
  actions: {
    /** A test that is going on goes on. */
    async initAssessment(store: Store): Promise<void> {
      if (store.state.isAssessmentInProgress) return
      store.commit('VocabularyAssessmentStore/startClimb')
      const isGoingOn = followTest(store)
      if (!store.state.latestResult) await store.dispatch('VocabularyAssessmentStore/initLatestResult')
      const { latestResult } = store.state
      // Whose level is unknown must not begin at the first one.
      if (!latestResult || !isGoingOn()) return
      const climb = createProgress(Math.floor(latestResult.bookLevel || 1))
      const questions = await fetchQuestions(climb.corpusLevel)
      if (!questions || !isGoingOn()) return
      store.commit('VocabularyAssessmentStore/startClimb', climb.bookLevel)
      store.commit('VocabularyAssessmentStore/setQuestions', { questions })
      store.commit('VocabularyAssessmentStore/setIsAssessmentInProgress', true)
    },
    processCorrectAnswer: (store: Store): Promise<void> => answer(store, true),
    processIncorrectAnswer: (store: Store): Promise<void> => answer(store, false),
    /** Keeps what the test has found out. Ready when the server has it and the library follows. */
    async finishAssessment(
      store: Store,
      { manualStop, ...end }: TestEnd & { manualStop?: boolean },
    ): Promise<void> {
      // A test that never began has found out nothing.
      if (!store.state.isAssessmentInProgress) return
      addWaitingResult(store.getters['UserStore/getUserId'], createResult(store.state.climb, end))
      if (manualStop) store.commit('VocabularyAssessmentStore/setIsAssessmentInProgress', false)
      if (await sendResults(store)) return
      logger.info("Couldn't save assessment result. No internet connection")
      const text = localize('AssessmentPlayer.internetError.label')
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    },
    async initLatestResult(store: Store): Promise<void> {
      const latest = await requestForCurrentUser(store, VocabularyAssessmentService.getLatestUserResult)
      if (latest) store.commit('VocabularyAssessmentStore/setLatestResult', latest)
    },
    async loadResults(store: Store): Promise<void> {
      const results = await requestForCurrentUser(store, VocabularyAssessmentService.getAllUserResults)
      if (results) store.commit('VocabularyAssessmentStore/setAllUserResults', results)
    },
    async fetchAllUserResults(store: Store): Promise<void> {
      await sendResults(store)
      await store.dispatch('VocabularyAssessmentStore/loadResults')
    },
    async clearAssessment(store: Store): Promise<void> {
      store.commit('VocabularyAssessmentStore/clearTest')
    },
    async setAssessmentPageHeader(store: Store, header: { title?: string } | null): Promise<void> {
      store.commit('VocabularyAssessmentStore/setAssessmentPageHeader', header)
    },
    async setCurrentAssessmentState(store: Store, state: AssessmentState | null): Promise<void> {
      store.commit('VocabularyAssessmentStore/setCurrentAssessmentState', state)
    },
  },
  onSignOut(store: AppStore): void {
    store.commit('VocabularyAssessmentStore/clearTest')
    store.commit('VocabularyAssessmentStore/clearResults')
  },
}

declare module '@/core/store' {
  interface StoreModules {
    VocabularyAssessmentStore: typeof VocabularyAssessmentStore
  }
}
