import { store } from '@/core/rootStore'
import { hasStoreModule } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import { mergeMaterials } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import { createSavedSet } from '@/data/savedSet'
import { type WaitingStates, createWaitingStates } from '@/data/waitingStates'
import type { RawEssayTask } from '@/materials/records/EssayTaskMaterial'
import type { RawQuestion, RawTest } from '@/materials/records/RawTest'
import { MaterialsRequestService } from '@/materials/saving/MaterialsRequestService'
import { createMaterialsRequest, loadStudyContent } from '@/materials/saving/savedMaterials'
import {
  type ExerciseRecord,
  diffExercises,
  type ExerciseContent,
  mergeUnsavedChanges,
  mergeWithStored,
} from '@/materials/study/mergeExercises'

/** Waits for a request. Rejects if the server refuses it, which it does with status 200. */
async function throwIfRefused(request: Promise<HttpResponse>, what: string): Promise<void> {
  const { data } = await request
  if (isRefusal(data)) throw new Error(`The server has refused the ${what}`)
}

const waitingNotes = createWaitingStates('studyMaterials/notes')

/** Returns the unsaved sets by book or exercise id, including those of other tabs and of closed pages. */
async function loadWaitingSets<T>(waiting: WaitingStates): Promise<[key: string, set: T][]> {
  const owner = agentService.getOwner()
  return owner ? waiting.list<T>(owner).catch(() => []) : []
}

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
      const comments = mergeMaterials(await loadWaitingNotes(bookId), materials.comments ?? [], false)
      await store.dispatch('MaterialsStore/showStudyMaterials', {
        bookId,
        materials: { ...materials, comments },
        details,
      })
    }
    return materials.comments ?? []
  },
  save: (bookId, comments) =>
    throwIfRefused(
      MaterialsRequestService.processParaNoteRequest(
        { paragraphNotes: comments },
        createMaterialsRequest(bookId),
      ),
      'paragraph notes',
    ),
  merge: (stored, mine) => mergeMaterials(mine, stored, false),
  waitingStates: waitingNotes,
})

interface ExerciseRequests<T> {
  /** Returns the exercise from the server. Returns undefined if it is not there yet, or was deleted. */
  fetchStored: (exercise: T) => Promise<ExerciseContent | undefined>
  sendExercise: (exercise: T) => Promise<HttpResponse>
  sendDeletion: (deletion: { id: string; modifiedAt?: number }) => Promise<HttpResponse>
}

/** Loads the study materials of the exercise's book again, if this book is open. */
function reloadOpenBook({ publicationId: bookId = '' }: ExerciseRecord): void {
  if (!hasStoreModule(store, 'MaterialsStore')) return
  if (store.getters['MaterialsStore/getReqParams'].bookId !== bookId) return
  void store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
}

/**
 * Saves exercises of one type, each with its own request. Remembers the changes, because a list of exercises that was
 * requested before a change does not contain it.
 */
function createSavedExercises<T extends ExerciseRecord>(
  name: string,
  { fetchStored, sendExercise, sendDeletion }: ExerciseRequests<T>,
) {
  /** The exercises that were changed on this device, by id. `isStored` is true once the server has the change. */
  const changes = new Map<string, { exercise: T; isStored: boolean }>()
  const waitingStates = createWaitingStates(`studyMaterials/${name}`)
  const set = createSavedSet<T | null>({
    load: async () => null,
    async save(id, change) {
      if (!change) return
      const owner = agentService.getOwner()
      const { isDeleted, modifiedAt = 0 } = change
      const exercise = mergeWithStored(change.edits && (await fetchStored(change)), change)
      if (owner !== agentService.getOwner()) throw new Error('The owner of this exercise has signed out')
      const request = isDeleted ? sendDeletion({ id, modifiedAt }) : sendExercise(exercise)
      await throwIfRefused(request, isDeleted ? 'deletion' : 'exercise')
      const { exercise: shown } = changes.get(id) ?? { exercise: change }
      const isNewest = (shown.modifiedAt ?? 0) <= modifiedAt
      if (!isNewest || owner !== agentService.getOwner()) return
      changes.set(id, { exercise, isStored: true })
      // Another device has changed the exercise too, and this page does not show that change yet.
      if (Object.keys(diffExercises(shown, exercise)).length) reloadOpenBook(exercise)
    },
    merge: (other, mine) => (other && mine ? mergeUnsavedChanges(other, mine) : (mine ?? other)),
    waitingStates,
  })
  const saveRecord = (id: string, exercise: T): Promise<void> => {
    changes.set(id, { exercise, isStored: false })
    return set.save(id, exercise)
  }
  return {
    /**
     * Settles when this state or a newer one is saved, or when saving has failed. For an existing exercise, `before` is
     * the state that the user has edited. Only the differences are saved.
     */
    save(material: { id: string; createRawMaterial(): T }, before?: ExerciseContent): Promise<void> {
      const exercise = material.createRawMaterial()
      return saveRecord(
        material.id,
        before ? { ...exercise, edits: diffExercises(before, exercise) } : exercise,
      )
    },
    remove: (id: string, modifiedAt: number): Promise<void> =>
      saveRecord(id, { _id: id, modifiedAt, isDeleted: true } as T),
    /**
     * Must be called before the exercises of a book are requested. Forgets the changes that the response will contain,
     * and adds those that other pages have not saved yet.
     */
    async prepareForLoad(): Promise<void> {
      for (const [id, exercise] of await loadWaitingSets<T>(waitingStates)) {
        if (!changes.has(id)) changes.set(id, { exercise, isStored: false })
      }
      for (const [id, { isStored }] of changes) if (isStored) changes.delete(id)
    },
    forgetChanges: (): void => changes.clear(),
    /** Returns the changed exercises. They may be missing or outdated in a response from the server. */
    listChanges: (): T[] => [...changes.values()].map(({ exercise }) => exercise),
  }
}

export const savedEssayTasks = createSavedExercises<RawEssayTask & ExerciseRecord>('essayTasks', {
  async fetchStored({ _id, publicationId = '' }) {
    const { materials } = await loadStudyContent(publicationId)
    return materials.essayTask?.find((task) => task._id === _id)
  },
  sendExercise: MaterialsRequestService.processEssayTaskRequest,
  sendDeletion: (deletion) => RestClient.restRequest('GET', 'ManageEssayTask', 'removeEssayTask', deletion),
})

/** Rejects if the server sends no questions for a test that has some, according to `count`. */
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
  async fetchStored({ _id: id, publicationId = '' }) {
    const { materials } = await loadStudyContent(publicationId)
    const stored = materials.test?.find((test) => test._id === id)
    return stored && { ...stored, testQuestions: await fetchQuestions(id, stored.testQuestionsCount) }
  },
  sendExercise: MaterialsRequestService.processTestChangeRequest,
  sendDeletion: (deletion) => RestClient.restRequest('POST', 'ManageTests', 'removeTests', deletion),
})
