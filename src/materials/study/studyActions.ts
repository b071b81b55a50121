import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { addFieldTimes } from '@/data/documents/fieldTimes'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import { RestClient } from '@/data/RestClient'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import type { ExerciseContent } from '@/materials/study/exerciseParts'
import { findExercise } from '@/materials/study/findExercise'
import { listParaNotes } from '@/materials/study/listParaNotes'
import { loadExerciseMessages } from '@/materials/tests/loadExerciseMessages'
import {
  fetchQuestions,
  savedEssayTasks,
  savedParaNotes,
  savedTests,
} from '@/materials/study/savedStudyMaterials'
import type { StudyState } from '@/materials/study/StudyState'

type Store = ActionStore<StudyState>

const logger = getLogger('MaterialsStore')

/** The saved sets show an error message after a failure and try again, so a log entry is enough here. */
const logSaveFailure = (save: Promise<void>): void =>
  void save.catch((error) => logger.warn(`A study material is not saved yet: ${error}`))

const saveParaNotes = ({ state }: Store, { bookId }: MaterialsRequest): void =>
  logSaveFailure(savedParaNotes.save(bookId, listParaNotes(state, bookId)))

const findParaNote = (
  { state }: Store,
  { bookId }: MaterialsRequest,
  { paragraphId, id }: ParaNoteMaterial,
): ParaNoteMaterial | undefined =>
  state.materials[bookId]?.paragraphNotes[paragraphId]?.find((note) => note.id === id)

const findTest = (store: AppStore, bookId: string, testId: string) =>
  store.getters['MaterialsStore/getFlattenedExercises'](bookId).find(({ id }) => id === testId)

/**
 * Actions of `MaterialsStore` that change study materials. Each change is shown immediately, and then sent. Those that
 * add an exercise also load the messages of its tile.
 */
export const studyActions = {
  async addParaNote(
    store: Store,
    { reqParams, paraNote }: { reqParams: MaterialsRequest; paraNote: ParaNoteMaterial },
  ): Promise<void> {
    store.commit('MaterialsStore/addParaNote', { reqParams, paraNote })
    saveParaNotes(store, reqParams)
  },
  async changeParaNote(
    store: Store,
    { reqParams, editedParaNote }: { reqParams: MaterialsRequest; editedParaNote: ParaNoteMaterial },
  ): Promise<void> {
    // The times of `editedParaNote` are new, because the menu creates a new note with the same id.
    const before = findParaNote(store, reqParams, editedParaNote) ?? editedParaNote
    const modifiedAt = getTimeAfter(before.modifiedAt)
    const changedFields = (['note', 'position'] as const).filter(
      (field) => editedParaNote[field] !== before[field],
    )
    const changed = new ParaNoteMaterial({
      ...editedParaNote,
      createdAt: before.createdAt,
      modifiedAt,
      fieldTimes: before.fieldTimes && addFieldTimes(before.fieldTimes, changedFields, modifiedAt),
    })
    store.commit('MaterialsStore/changeParaNote', { reqParams, editedParaNote: changed })
    saveParaNotes(store, reqParams)
  },
  async deleteParaNote(
    store: Store,
    { reqParams, paraNoteToDelete }: { reqParams: MaterialsRequest; paraNoteToDelete: ParaNoteMaterial },
  ): Promise<void> {
    // `paraNoteToDelete` can contain changes that the user has not saved.
    const note = findParaNote(store, reqParams, paraNoteToDelete) ?? paraNoteToDelete
    const deleted = new ParaNoteMaterial({
      ...note,
      modifiedAt: getTimeAfter(note.modifiedAt),
      isDeleted: true,
    })
    store.commit('MaterialsStore/deleteParaNote', { reqParams, paraNoteToDelete: deleted })
    saveParaNotes(store, reqParams)
  },

  async addEssayTask(store: Store, { essay }: { essay: EssayTaskMaterial }): Promise<void> {
    void loadExerciseMessages()
    store.commit('MaterialsStore/addEssayTask', { essay })
    logSaveFailure(savedEssayTasks.save(essay))
  },
  /** Saves only the differences from `before`, because another device can have changed the task in the meantime. */
  async changeEssayTask(
    store: Store,
    { essay: edited, before }: { essay: EssayTaskMaterial; before: ExerciseContent },
  ): Promise<void> {
    const modifiedAt = getTimeAfter(findExercise(store.state.materials, edited.id)?.modifiedAt)
    const essay = new EssayTaskMaterial({ ...edited.createRawMaterial(), modifiedAt })
    store.commit('MaterialsStore/changeEssayTask', { essay })
    logSaveFailure(savedEssayTasks.save(essay, before))
  },
  async deleteEssayTask(store: Store, { essay }: { essay: { id: string } }): Promise<void> {
    const modifiedAt = getTimeAfter(findExercise(store.state.materials, essay.id)?.modifiedAt)
    store.commit('MaterialsStore/deleteEssayTask', { essay })
    logSaveFailure(savedEssayTasks.remove(essay.id, modifiedAt))
  },

  /** Returns the id of the new test. It is not sent to the server until `saveTest` is called. */
  async addQuiz(store: Store, paragraph: { bookId: string; paraId: string }): Promise<string> {
    const testId = uuid()
    void loadExerciseMessages()
    store.commit('MaterialsStore/addQuiz', { ...paragraph, testId })
    return testId
  },
  async addFlashcard(store: Store, paragraph: { bookId: string; paraId: string }): Promise<string> {
    const testId = uuid()
    void loadExerciseMessages()
    store.commit('MaterialsStore/addFlashcard', { ...paragraph, testId })
    return testId
  },
  async deleteQuiz(store: Store, { quizToDelete }: { quizToDelete: { id: string } }): Promise<void> {
    const modifiedAt = getTimeAfter(findExercise(store.state.materials, quizToDelete.id)?.modifiedAt)
    store.commit('MaterialsStore/deleteQuiz', { quizToDelete })
    logSaveFailure(savedTests.remove(quizToDelete.id, modifiedAt))
  },
  async deleteFlashcard(
    store: Store,
    { flashcardToDelete }: { flashcardToDelete: { id: string } },
  ): Promise<void> {
    const modifiedAt = getTimeAfter(findExercise(store.state.materials, flashcardToDelete.id)?.modifiedAt)
    store.commit('MaterialsStore/deleteFlashcard', { flashcardToDelete })
    logSaveFailure(savedTests.remove(flashcardToDelete.id, modifiedAt))
  },
  /**
   * Resolves when the test is saved or, while the device is offline, when the change is stored on the device. Rejects
   * after a failure. Saving is then repeated automatically.
   */
  async saveTest(store: Store, { test }: { test: TestEditorView }): Promise<void> {
    const { comparedVersion } = test
    const change = test.testType === MaterialTypes.QUIZ ? 'changeQuiz' : 'changeFlashcard'
    store.commit(`MaterialsStore/${change}`, { test })
    const changedTest = findTest(store, test.bookId, test.id)
    if (!changedTest) return
    test.comparedVersion = changedTest
    await savedTests.save(changedTest, comparedVersion)
  },
  /** Loads the questions of a test if necessary. Rejects if that fails. */
  async initTest(store: Store, { testId, bookId }: { testId: string; bookId: string }): Promise<void> {
    const test = findTest(store, bookId, testId)
    if (!test || test.isTestInfoComplete()) return
    const questions = await fetchQuestions(testId, test.testQuestionsCount)
    // The materials can have been loaded again in the meantime. Then the store contains a new object for this test.
    const currentTest = findTest(store, bookId, testId)
    if (currentTest) store.commit('MaterialsStore/setTestQuestions', { test: currentTest, questions })
  },
  /** Deletes a question of the assessment. The server accepts this only from editors. */
  async removeVocabularyQuestion(store: AppStore, questionId: string): Promise<void> {
    store.commit('MaterialsStore/removeVocabularyQuestion', questionId)
    try {
      await RestClient.restRequest('DELETE', 'ManageTests', 'bncTest', { _id: questionId })
    } catch (error) {
      logger.error('A question of the assessment was not deleted:', error)
    }
  },
}
