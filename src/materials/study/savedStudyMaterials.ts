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
  type ChangedExercise,
  describeEdits,
  type ExerciseContent,
  joinWaiting,
  joinStored,
} from '@/materials/study/joinExercises'

/** A refusal comes like any other answer. */
async function expectTaken(request: Promise<HttpResponse>, what: string): Promise<void> {
  const { data } = await request
  if (isRefusal(data)) throw new Error(`The server did not take the ${what}`)
}

const waitingNotes = createWaitingStates('studyMaterials/notes')

/** What the server does not have yet; every page finds it, also after a reload. */
async function listWaiting<T>(waiting: WaitingStates): Promise<[key: string, set: T][]> {
  const owner = agentService.getOwner()
  return owner ? waiting.list<T>(owner).catch(() => []) : []
}

export async function listWaitingNotes(bookId: string): Promise<StoredMaterial[]> {
  const waiting = await listWaiting<StoredMaterial[]>(waitingNotes)
  return waiting.find(([key]) => key === bookId)?.[1] ?? []
}

/** The notes of a paragraph, by book. What is read is shown at once: the set is whole before the next change. */
export const savedParaNotes = createSavedSet<StoredMaterial[]>({
  async load(bookId) {
    await Promise.all([savedEssayTasks.beginReading(), savedTests.beginReading()])
    const { materials, details } = await loadStudyContent(bookId)
    if (hasStoreModule(store, 'MaterialsStore')) {
      const comments = mergeMaterials(await listWaitingNotes(bookId), materials.comments ?? [], false)
      await store.dispatch('MaterialsStore/showStudyMaterials', {
        bookId,
        materials: { ...materials, comments },
        details,
      })
    }
    return materials.comments ?? []
  },
  save: (bookId, comments) =>
    expectTaken(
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
  /** As the server has it; nothing when it is new there, or deleted. */
  read: (exercise: T) => Promise<ExerciseContent | undefined>
  persist: (exercise: T) => Promise<HttpResponse>
  remove: (deletion: { id: string; modifiedAt?: number }) => Promise<HttpResponse>
}

/** When others have changed it too. */
function showAgain({ publicationId: bookId = '' }: ChangedExercise): void {
  if (!hasStoreModule(store, 'MaterialsStore')) return
  if (store.getters['MaterialsStore/getReqParams'].bookId !== bookId) return
  void store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
}

/** Exercises are stored one by one. A list that was asked for before the last change does not know of it. */
function savedExercises<T extends ChangedExercise>(
  name: string,
  { read, persist, remove }: ExerciseRequests<T>,
) {
  const changes = new Map<string, { exercise: T; isStored: boolean }>()
  const waiting = createWaitingStates(`studyMaterials/${name}`)
  const set = createSavedSet<T | null>({
    load: async () => null,
    async save(id, change) {
      if (!change) return
      const owner = agentService.getOwner()
      const { isDeleted, modifiedAt = 0 } = change
      const exercise = joinStored(change.edits && (await read(change)), change)
      if (owner !== agentService.getOwner()) throw new Error('The owner of this exercise has signed out')
      const request = isDeleted ? remove({ id, modifiedAt }) : persist(exercise)
      await expectTaken(request, isDeleted ? 'deletion' : 'exercise')
      const { exercise: shown } = changes.get(id) ?? { exercise: change }
      const isNewest = (shown.modifiedAt ?? 0) <= modifiedAt
      if (!isNewest || owner !== agentService.getOwner()) return
      changes.set(id, { exercise, isStored: true })
      if (Object.keys(describeEdits(shown, exercise)).length) showAgain(exercise)
    },
    merge: (known, mine) => (known && mine ? joinWaiting(known, mine) : (mine ?? known)),
    waitingStates: waiting,
  })
  const save = (id: string, exercise: T): Promise<void> => {
    changes.set(id, { exercise, isStored: false })
    return set.save(id, exercise)
  }
  return {
    /**
     * Settles when this state or a newer one is stored, or has failed. Of one that was there before only what is
     * different now counts as changed.
     */
    save(material: { id: string; createRawMaterial(): T }, before?: ExerciseContent): Promise<void> {
      const exercise = material.createRawMaterial()
      return save(material.id, before ? { ...exercise, edits: describeEdits(before, exercise) } : exercise)
    },
    remove: (id: string, modifiedAt: number): Promise<void> =>
      save(id, { _id: id, modifiedAt, isDeleted: true } as T),
    /** A list that is asked for from now on holds what is stored by now, and nothing of what waits here. */
    async beginReading(): Promise<void> {
      for (const [id, exercise] of await listWaiting<T>(waiting)) {
        if (!changes.has(id)) changes.set(id, { exercise, isStored: false })
      }
      for (const [id, { isStored }] of changes) if (isStored) changes.delete(id)
    },
    forgetAll: (): void => changes.clear(),
    /** What was changed here and may be missing in the list. */
    listChanges: (): T[] => [...changes.values()].map(({ exercise }) => exercise),
  }
}

export const savedEssayTasks = savedExercises<RawEssayTask & ChangedExercise>('essayTasks', {
  async read({ _id, publicationId = '' }) {
    const { materials } = await loadStudyContent(publicationId)
    return materials.essayTask?.find((task) => task._id === _id)
  },
  persist: MaterialsRequestService.processEssayTaskRequest,
  remove: (deletion) => RestClient.restRequest('GET', 'ManageEssayTask', 'removeEssayTask', deletion),
})

/** Fails when they did not come. */
export async function readQuestions(id: string, count?: number): Promise<RawQuestion[] | undefined> {
  const { data } = await RestClient.restRequest<{ testQuestions?: RawQuestion[] }>(
    'GET',
    'ManageTests',
    'getTest',
    { id },
  )
  if (isRefusal(data) || (count && !data.testQuestions?.length)) {
    throw new Error('The questions of the test did not come')
  }
  return data.testQuestions
}

export const savedTests = savedExercises<RawTest & ChangedExercise>('tests', {
  async read({ _id: id, publicationId = '' }) {
    const { materials } = await loadStudyContent(publicationId)
    const stored = materials.test?.find((test) => test._id === id)
    return stored && { ...stored, testQuestions: await readQuestions(id, stored.testQuestionsCount) }
  },
  persist: MaterialsRequestService.processTestChangeRequest,
  remove: (deletion) => RestClient.restRequest('POST', 'ManageTests', 'removeTests', deletion),
})
