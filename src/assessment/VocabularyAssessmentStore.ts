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
import { MAX_BOOK_LEVEL, HIGHEST_RESULT_LEVEL } from '@/assessment/levels/levelTables'
import { fetchQuestionsWithRetries, fetchQuestions } from '@/assessment/levels/fetchQuestions'
import type { TestQuestionView } from '@/assessment/levels/TestQuestionView'
import type { UnsavedResult } from '@/assessment/results/AssessmentResult'
import { savedResults, sendResults, type ResultsState } from '@/assessment/results/savedResults'
import { addWaitingResult, WAITING_RESULTS_KEY } from '@/assessment/results/waitingResults'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { ExerciseTypes } from '@/core/constants/materials/ExerciseTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

/** The state of the current assessment. */
interface CurrentAssessment {
  progress: AssessmentProgress
  /** The questions of the current corpus level. */
  questions: TestQuestionView[]
  /** The index of the current question in `questions`. */
  questionIndex: number
  /** True from an answer until the next question is displayed. */
  isAnswerTaken: boolean
  /** True from the first question until the assessment is cleared, or until the user leaves it early. */
  isAssessmentInProgress: boolean
}

/** What the assessment page tells other components. */
interface PageState {
  /** The title for the toolbar. */
  assessmentPageHeader: { title?: string }
  /** The screen that the page shows. */
  currentAssessmentState: AssessmentState | null
}

interface State extends CurrentAssessment, PageState, ResultsState {
  /** Changes when an assessment starts or is cleared. Responses for the previous one are then ignored. */
  assessmentNumber: number
}

type Store = ActionStore<State>
/** How a book level has ended. */
type LevelEnd = Pick<UnsavedResult, 'completed' | 'completedMandatoryQuestions'>

const logger = getLogger('VocabularyAssessmentStore')
const { read, write } = createFieldAccessors<State>()

const createEmptyAssessment = (bookLevel?: number): CurrentAssessment => ({
  progress: createProgress(bookLevel),
  questions: [],
  questionIndex: 0,
  isAnswerTaken: false,
  isAssessmentInProgress: false,
})

const createPageState = (): PageState => ({ assessmentPageHeader: {}, currentAssessmentState: null })

/** The settings of `AssessmentPlayer.vue`, which displays the questions. */
const settings = {
  /** In ms. */
  timeForAnswer: 30_000,
  /** In ms. */
  delayBeforeNextQuestion: 1000,
  isWithTimer: true,
  isShownProgressInsidePopup: false,
  isShownAssessmentProgress: true,
}

/** The questions have no images and no audio. */
const getEmptyUrl = (_fileId: string): string => ''

/** Returns a function that returns false when the current assessment has been cleared or another one has started. */
function createSameAssessmentCheck({ state }: Store): () => boolean {
  const { assessmentNumber } = state
  return () => state.assessmentNumber === assessmentNumber
}

/** Waits until the next questions have loaded. If the connection is lost, the user sees a message. */
async function loadNextQuestions(
  store: Store,
  progress: AssessmentProgress,
  isStillWanted: () => boolean,
): Promise<void> {
  const corpusLevel = getNextCorpusLevel(progress)
  const questions = await fetchQuestionsWithRetries(corpusLevel, isStillWanted, () => {
    const text = localize('AssessmentPlayer.internetError.label')
    void store.dispatch('ManagePopupStore/openErrorToaster', { text })
  })
  if (questions) store.commit('VocabularyAssessmentStore/setQuestions', { questions, corpusLevel })
}

/**
 * Counts an answer, and saves the result if the answer ends a book level. Then shows the next question, or none if the
 * assessment is over.
 */
async function processAnswer(store: Store, isCorrect: boolean): Promise<void> {
  if (store.state.isAnswerTaken) return
  const isStillWanted = createSameAssessmentCheck(store)
  store.commit('VocabularyAssessmentStore/countAnswer', isCorrect)
  const { progress, questions, questionIndex } = store.state
  const isLastLoadedQuestion = questionIndex + 1 === questions.length
  const hasBookLevelEnded = progress.outcome !== undefined
  if (hasBookLevelEnded) {
    const end = { completed: progress.outcome === 'passed', completedMandatoryQuestions: true }
    // Not awaited, so that the user can continue while the result is being saved.
    void store.dispatch('VocabularyAssessmentStore/finishAssessment', end)
  }
  if (isAssessmentOver(progress)) store.commit('VocabularyAssessmentStore/setQuestions', { questions: [] })
  else if (hasBookLevelEnded || isLastLoadedQuestion) await loadNextQuestions(store, progress, isStillWanted)
  else store.commit('VocabularyAssessmentStore/showNextQuestion')
}

/**
 * The assessment, which finds the user's reading level with questions about words, and the results of earlier ones.
 * `AssessmentProgress.ts` explains its levels. The components of the assessment use this module through
 * `AssessmentStore`, except for the state of the assessment page.
 */
export const VocabularyAssessmentStore = {
  state: (): State => ({
    ...createEmptyAssessment(),
    ...createPageState(),
    ...savedResults.state(),
    assessmentNumber: 0,
  }),
  keysToStay: [WAITING_RESULTS_KEY],
  getters: {
    ...savedResults.getters,
    getSettings: (): typeof settings => settings,
    getCurrentTestType: (): string => ExerciseTypes.VOCABULARY_ASSESSMENT,
    getTestView: ({
      questions,
    }: State): { testQuestions: TestQuestionView[]; testQuestionsCount: number } => ({
      testQuestions: questions,
      testQuestionsCount: questions.length,
    }),
    getCurrentQuestion: ({ questions, questionIndex }: State): TestQuestionView | undefined =>
      questions[questionIndex],
    isAnswerTaken: read('isAnswerTaken'),
    /** Despite its name, true when the assessment is over. During the last question, it is still false. */
    getIsLastQuestion: ({ progress }: State): boolean => isAssessmentOver(progress),
    /** The number of answers and of questions at this book level, such as "4/10". */
    getQuestionsCountLabel: ({ progress }: State): string => {
      const count = getQuestionCount(progress)
      // After the last book level has been passed, `answerCount` is 0 again, as at the start of each level.
      return `${isAssessmentOver(progress) ? count : progress.answerCount}/${count}`
    },
    getCorrectAnswersCountLabel: ({ progress }: State): string =>
      `${progress.correctAnswerCount} / ${getQuestionCount(progress)}`,
    getHeaderTitle: (): string => localize('VocabularyAssessment.title'),
    getImage: () => getEmptyUrl,
    getAudio: () => getEmptyUrl,
    /** Despite its name, the book level that the user has reached, even if they have not passed it. */
    getPassedBookLevel: ({ progress }: State): number => getDisplayedLevel(progress),
    getMasteryLevel: ({ progress }: State): number => progress.masteryLevel,
    /** Whether the user has passed at least one book level in this assessment. */
    isSuccessfullyPassed: ({ progress }: State): boolean => progress.bookLevel > progress.startBookLevel,
    getAssessmentLevelLabel: ({ progress }: State): string =>
      `${getDisplayedLevel(progress)}/${MAX_BOOK_LEVEL}`,
    getMinCorrectAnswersPerBookLevel: ({ progress }: State): number => getPassMark(progress),
    getMaxLevel: (): number => HIGHEST_RESULT_LEVEL,
    getMaxIntegerLevel: (): number => MAX_BOOK_LEVEL,
    getIsEndOfLevel: ({ progress }: State): boolean => progress.outcome !== undefined,
    getCalculatedBookLevel: ({ progress }: State): number => calculateBookLevel(progress),
    getQuestionsCountPerBookLevel: ({ progress }: State): number => getQuestionCount(progress),
    getAssessmentPageHeader: read('assessmentPageHeader'),
    getCurrentAssessmentState: read('currentAssessmentState'),
  },
  mutations: {
    ...savedResults.mutations,
    /** Replaces the current assessment with a new one, which starts at this book level or at level 1. */
    startClimb(state: State, bookLevel?: number): void {
      Object.assign(state, createEmptyAssessment(bookLevel))
      state.assessmentNumber += 1
    },
    countAnswer(state: State, isCorrect: boolean): void {
      state.progress = addAnswer(state.progress, isCorrect)
      state.isAnswerTaken = true
    },
    setQuestions(
      state: State,
      {
        questions,
        corpusLevel = state.progress.corpusLevel,
      }: { questions: TestQuestionView[]; corpusLevel?: number },
    ): void {
      state.progress = { ...state.progress, corpusLevel }
      state.questions = questions
      state.questionIndex = 0
      state.isAnswerTaken = false
    },
    showNextQuestion(state: State): void {
      state.questionIndex += 1
      state.isAnswerTaken = false
    },
    setIsAssessmentInProgress: write('isAssessmentInProgress'),
    setAssessmentPageHeader(state: State, header: { title?: string } | null): void {
      state.assessmentPageHeader = header ?? {}
    },
    setCurrentAssessmentState: write('currentAssessmentState'),
    /** Ends the current assessment without a result. The results of earlier ones stay. */
    clearTest(state: State): void {
      Object.assign(state, createEmptyAssessment(), createPageState())
      state.assessmentNumber += 1
    },
  },
  actions: {
    ...savedResults.actions,
    /** Starts an assessment at the level of the user's latest result. Does nothing if one is already running. */
    async initAssessment(store: Store): Promise<void> {
      if (store.state.isAssessmentInProgress) return
      // Removes the question at which the user has left an earlier assessment. If the new one cannot start, the page
      // would otherwise show that question.
      store.commit('VocabularyAssessmentStore/startClimb')
      const isStillWanted = createSameAssessmentCheck(store)
      if (!store.state.latestResult) await store.dispatch('VocabularyAssessmentStore/initLatestResult')
      const { latestResult } = store.state
      // Without the latest result, the assessment does not start, because it would begin at level 1 again.
      if (!latestResult || !isStillWanted()) return
      const progress = createProgress(Math.floor(latestResult.bookLevel || 1))
      const questions = await fetchQuestions(progress.corpusLevel)
      if (!questions || !isStillWanted()) return
      store.commit('VocabularyAssessmentStore/startClimb', progress.bookLevel)
      store.commit('VocabularyAssessmentStore/setQuestions', { questions })
      store.commit('VocabularyAssessmentStore/setIsAssessmentInProgress', true)
    },
    processCorrectAnswer: (store: Store): Promise<void> => processAnswer(store, true),
    processIncorrectAnswer: (store: Store): Promise<void> => processAnswer(store, false),
    /**
     * Saves the result of a book level. Despite its name, it ends the assessment only with `manualStop`, when the user
     * leaves early. Resolves when the server has the result and the library has been updated, or when that has failed.
     */
    async finishAssessment(
      store: Store,
      { manualStop, ...end }: LevelEnd & { manualStop?: boolean },
    ): Promise<void> {
      // An assessment that has not started has no result.
      if (!store.state.isAssessmentInProgress) return
      addWaitingResult(store.getters['UserStore/getUserId'], createResult(store.state.progress, end))
      if (manualStop) store.commit('VocabularyAssessmentStore/setIsAssessmentInProgress', false)
      if (await sendResults(store)) return
      logger.info("Couldn't save assessment result. No internet connection")
      const text = localize('AssessmentPlayer.internetError.label')
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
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
