import { store } from '@/core/rootStore'
import { hasStoreModule } from '@/core/store'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import { createSavedSet } from '@/data/savedSet'
import { createWaitingStates } from '@/data/waitingStates'
import type { RawEssayTask } from '@/materials/records/EssayTaskMaterial'
import type { RawQuestion, RawTest } from '@/materials/records/RawTest'
import { MaterialsRequestService } from '@/materials/saving/MaterialsRequestService'
import { createMaterialsRequest, loadStudyContent } from '@/materials/saving/savedMaterials'
import { createSavedExercises, loadWaitingSets, throwIfRefused } from '@/materials/study/createSavedExercises'
import type { ExerciseRecord } from '@/materials/study/exerciseEdits'
import { isOnlyMoved, mergeParaNotes } from '@/materials/study/mergeParaNotes'

/** Paragraph notes that are not saved yet, by book id. They stay on the device when the page is closed. */
const waitingNotes = createWaitingStates('studyMaterials/notes')

/** Returns the unsaved paragraph notes of a book, including those of other tabs. */
export async function loadWaitingNotes(bookId: string): Promise<StoredMaterial[]> {
  const waiting = await loadWaitingSets<StoredMaterial[]>(waitingNotes)
  return waiting.find(([key]) => key === bookId)?.[1] ?? []
}

/**
 * The paragraph notes of each book. A change saves all notes that are in the store, so loaded notes are put there
 * immediately. The response also contains the exercises of the book, which are shown with them.
 */
export const savedParaNotes = createSavedSet<StoredMaterial[]>({
  async load(bookId) {
    await Promise.all([savedEssayTasks.prepareForLoad(), savedTests.prepareForLoad()])
    const { materials, details } = await loadStudyContent(bookId)
    if (hasStoreModule(store, 'MaterialsStore')) {
      const comments = mergeParaNotes(await loadWaitingNotes(bookId), materials.comments ?? [])
      await store.dispatch('MaterialsStore/showStudyMaterials', {
        bookId,
        materials: { ...materials, comments },
        details,
      })
    }
    // Returned without the waiting notes, because the saved set merges its own unsaved changes with the result.
    return materials.comments ?? []
  },
  save: (bookId, comments) =>
    throwIfRefused(
      MaterialsRequestService.processParaNoteRequest(
        { paragraphNotes: comments.map((note) => ({ ...note, fieldTimes: undefined })) },
        createMaterialsRequest(bookId),
      ),
      'paragraph notes',
    ),
  merge: (stored, mine) => mergeParaNotes(mine, stored),
  // A note that was only moved must keep the text that another editor has written since it was loaded.
  mustReloadBeforeSave: (comments) => comments.some(isOnlyMoved),
  waitingStates: waitingNotes,
})

export const savedEssayTasks = createSavedExercises<RawEssayTask & ExerciseRecord>('essayTasks', {
  async fetchStoredExercise({ _id, publicationId = '' }) {
    const { materials } = await loadStudyContent(publicationId)
    return materials.essayTask?.find((task) => task._id === _id)
  },
  sendExercise: MaterialsRequestService.processEssayTaskRequest,
  // The server expects GET, although this request deletes something.
  sendDeletion: (deletion) => RestClient.restRequest('GET', 'ManageEssayTask', 'removeEssayTask', deletion),
})

/** Loads the questions of a test. Rejects if the server sends none, although `count` says that the test has some. */
export async function fetchQuestions(id: string, count?: number): Promise<RawQuestion[] | undefined> {
  const { data } = await RestClient.restRequest<{ testQuestions?: RawQuestion[] }>(
    'GET',
    'ManageTests',
    'getTest',
    { id },
  )
  if (isRefusal(data) || (count && !data.testQuestions?.length)) {
    throw new Error('The questions of the test could not be loaded')
  }
  return data.testQuestions
}

export const savedTests = createSavedExercises<RawTest & ExerciseRecord>('tests', {
  async fetchStoredExercise({ _id: id, publicationId = '' }) {
    const { materials } = await loadStudyContent(publicationId)
    const stored = materials.test?.find((test) => test._id === id)
    return stored && { ...stored, testQuestions: await fetchQuestions(id, stored.testQuestionsCount) }
  },
  sendExercise: MaterialsRequestService.processTestChangeRequest,
  sendDeletion: (deletion) => RestClient.restRequest('POST', 'ManageTests', 'removeTests', deletion),
})
