import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import { RestClient } from '@/data/RestClient'
import { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import { ParaNoteMaterial } from '@/materials/records/ParaNoteMaterial'
import type { TestEditorView } from '@/materials/records/TestEditorView'
import type { ExerciseContent } from '@/materials/study/joinExercises'
import { listParaNotes } from '@/materials/study/listParaNotes'
import { loadExerciseMessages } from '@/materials/tests/loadExerciseMessages'
import {
  readQuestions,
  savedEssayTasks,
  savedParaNotes,
  savedTests,
} from '@/materials/study/savedStudyMaterials'
import type { StudyState } from '@/materials/study/StudyState'
import { timeOfChange } from '@/materials/study/timeOfChange'

type Store = ActionStore<StudyState>

interface ParaNotePlace {
  reqParams: MaterialsRequest
}

const logger = getLogger('MaterialsStore')

/** The sets tell of an outage themselves, and try again. */
const startSave = (save: Promise<void>): void =>
  void save.catch((error) => logger.warn(`A study material is not saved yet: ${error}`))

const saveParaNotes = ({ state }: Store, { bookId }: MaterialsRequest): void =>
  startSave(savedParaNotes.save(bookId, listParaNotes(state, bookId)))

const findParaNote = (
  { state }: Store,
  { reqParams }: ParaNotePlace,
  { paragraphId, id }: ParaNoteMaterial,
) => state.materials[reqParams.bookId]?.paragraphNotes[paragraphId]?.find((note) => note.id === id)

const findTest = (store: AppStore, bookId: string, testId: string) =>
  store.getters['MaterialsStore/getFlattenedExercises'](bookId).find(({ id }) => id === testId)

/** Each change is shown at once and sent to the server. */
export const studyActions = {
  async addParaNote(store: Store, note: ParaNotePlace & { paraNote: ParaNoteMaterial }): Promise<void> {
    store.commit('MaterialsStore/addParaNote', note)
    saveParaNotes(store, note.reqParams)
  },
  async changeParaNote(
    store: Store,
    { reqParams, editedParaNote }: ParaNotePlace & { editedParaNote: ParaNoteMaterial },
  ): Promise<void> {
    const { createdAt, modifiedAt } = findParaNote(store, { reqParams }, editedParaNote) ?? editedParaNote
    const changed = new ParaNoteMaterial({
      ...editedParaNote,
      createdAt,
      modifiedAt: getTimeAfter(modifiedAt),
    })
    store.commit('MaterialsStore/changeParaNote', { reqParams, editedParaNote: changed })
    saveParaNotes(store, reqParams)
  },
  async deleteParaNote(
    store: Store,
    { reqParams, paraNoteToDelete }: ParaNotePlace & { paraNoteToDelete: ParaNoteMaterial },
  ): Promise<void> {
    const stored = findParaNote(store, { reqParams }, paraNoteToDelete) ?? paraNoteToDelete
    const deleted = new ParaNoteMaterial({
      ...stored,
      modifiedAt: getTimeAfter(stored.modifiedAt),
      isDeleted: true,
    })
    store.commit('MaterialsStore/deleteParaNote', { reqParams, paraNoteToDelete: deleted })
    saveParaNotes(store, reqParams)
  },

  async addEssayTask(store: Store, { essay }: { essay: EssayTaskMaterial }): Promise<void> {
    void loadExerciseMessages()
    store.commit('MaterialsStore/addEssayTask', { essay })
    startSave(savedEssayTasks.save(essay))
  },
  /** Only what differs from `before` was changed here: the stored task may be newer by now. */
  async changeEssayTask(
    store: Store,
    { essay: edited, before }: { essay: EssayTaskMaterial; before: ExerciseContent },
  ): Promise<void> {
    const modifiedAt = timeOfChange(store.state.materials, edited.id)
    const essay = new EssayTaskMaterial({ ...edited.createRawMaterial(), modifiedAt })
    store.commit('MaterialsStore/changeEssayTask', { essay })
    startSave(savedEssayTasks.save(essay, before))
  },
  async deleteEssayTask(store: Store, { essay }: { essay: { id: string } }): Promise<void> {
    const modifiedAt = timeOfChange(store.state.materials, essay.id)
    store.commit('MaterialsStore/deleteEssayTask', { essay })
    startSave(savedEssayTasks.remove(essay.id, modifiedAt))
  },

  /** Gives the id of the new test, which is not stored before it is saved. */
  async addQuiz(store: Store, place: { bookId: string; paraId: string }): Promise<string> {
    const testId = uuid()
    void loadExerciseMessages()
    store.commit('MaterialsStore/addQuiz', { ...place, testId })
    return testId
  },
  async addFlashcard(store: Store, place: { bookId: string; paraId: string }): Promise<string> {
    const testId = uuid()
    void loadExerciseMessages()
    store.commit('MaterialsStore/addFlashcard', { ...place, testId })
    return testId
  },
  async deleteQuiz(store: Store, { quizToDelete }: { quizToDelete: { id: string } }): Promise<void> {
    const modifiedAt = timeOfChange(store.state.materials, quizToDelete.id)
    store.commit('MaterialsStore/deleteQuiz', { quizToDelete })
    startSave(savedTests.remove(quizToDelete.id, modifiedAt))
  },
  async deleteFlashcard(
    store: Store,
    { flashcardToDelete }: { flashcardToDelete: { id: string } },
  ): Promise<void> {
    const modifiedAt = timeOfChange(store.state.materials, flashcardToDelete.id)
    store.commit('MaterialsStore/deleteFlashcard', { flashcardToDelete })
    startSave(savedTests.remove(flashcardToDelete.id, modifiedAt))
  },
  /** Settles when the test is stored, or waits for a network. After a failure it is sent again without being asked. */
  async saveTest(store: Store, { test }: { test: TestEditorView }): Promise<void> {
    const { savedVersion } = test
    const change = test.testType === MaterialTypes.QUIZ ? 'changeQuiz' : 'changeFlashcard'
    store.commit(`MaterialsStore/${change}`, { test })
    const stored = findTest(store, test.bookId, test.id)
    if (!stored) return
    test.savedVersion = stored
    await savedTests.save(stored, savedVersion)
  },
  /** Fetches the questions when they are not there yet; fails when they did not come. */
  async initTest(store: Store, { testId, bookId }: { testId: string; bookId: string }): Promise<void> {
    const test = findTest(store, bookId, testId)
    if (!test || test.isTestInfoComplete()) return
    const questions = await readQuestions(testId, test.testQuestionsCount)
    // The materials may have been read again meanwhile.
    const shown = findTest(store, bookId, testId)
    if (shown) store.commit('MaterialsStore/setTestQuestions', { test: shown, questions })
  },
  async removeVocabularyQuestion(store: AppStore, questionId: string): Promise<void> {
    store.commit('MaterialsStore/removeVocabularyQuestion', questionId)
    try {
      await RestClient.restRequest('DELETE', 'ManageTests', 'bncTest', { _id: questionId })
    } catch (error) {
      logger.error('A question was not removed:', error)
    }
  },
}
