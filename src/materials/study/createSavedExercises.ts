import { store } from '@/core/rootStore'
import { hasStoreModule } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { createSavedSet } from '@/data/savedSet'
import { type WaitingStates, createWaitingStates } from '@/data/waitingStates'
import { diffExercises, type ExerciseRecord } from '@/materials/study/exerciseEdits'
import type { ExerciseContent } from '@/materials/study/exerciseParts'
import { mergeUnsavedChanges, mergeWithStored } from '@/materials/study/mergeExercises'

/** Waits for a request. Rejects if the server refuses it, which it does with status 200. */
export async function throwIfRefused(request: Promise<HttpResponse>, what: string): Promise<void> {
  const { data } = await request
  if (isRefusal(data)) throw new Error(`The server has refused the ${what}`)
}

/** Returns the unsaved sets by book or exercise id, including those of other tabs and of closed pages. */
export async function loadWaitingSets<T>(waiting: WaitingStates): Promise<[key: string, set: T][]> {
  const owner = agentService.getOwner()
  return owner ? waiting.list<T>(owner).catch(() => []) : []
}

interface ExerciseRequests<T> {
  /** Returns the exercise from the server. Returns undefined if it is not there yet, or was deleted. */
  fetchStoredExercise: (exercise: T) => Promise<ExerciseContent | undefined>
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
 * Saves exercises of one type, each with its own request. A save has these steps:
 *
 * 1. The change is remembered in `changes`, and applied to each list of exercises that arrives later, because the list
 *    may have been requested before the change.
 * 2. The change is merged with what other devices have saved in the meantime, and sent.
 * 3. If the merged exercise contains changes of other devices, the open book loads its study materials again to show
 *    them.
 */
export function createSavedExercises<T extends ExerciseRecord>(
  name: string,
  { fetchStoredExercise, sendExercise, sendDeletion }: ExerciseRequests<T>,
) {
  /** The exercises that were changed on this device, by id. `isStored` is true once the server has the change. */
  const changes = new Map<string, { exercise: T; isStored: boolean }>()
  /** The changes that are not saved yet. They stay on the device when the page is closed. */
  const waitingStates = createWaitingStates(`studyMaterials/${name}`)

  async function sendChange(id: string, exercise: T): Promise<void> {
    const { isDeleted, modifiedAt = 0 } = exercise
    if (isDeleted) await throwIfRefused(sendDeletion({ id, modifiedAt }), 'deletion')
    else await throwIfRefused(sendExercise(exercise), 'exercise')
  }

  /** Remembers that the server has a change, unless the user has changed the exercise again during the save. */
  function handleSavedChange(id: string, change: T, savedExercise: T): void {
    const shownExercise = changes.get(id)?.exercise ?? change
    const hasNewerChange = (shownExercise.modifiedAt ?? 0) > (change.modifiedAt ?? 0)
    if (hasNewerChange) return
    changes.set(id, { exercise: savedExercise, isStored: true })
    const hasOtherDeviceChanges = Object.keys(diffExercises(shownExercise, savedExercise)).length > 0
    if (hasOtherDeviceChanges) reloadOpenBook(savedExercise)
  }

  const set = createSavedSet<T | null>({
    // There is no list to load, because each exercise is saved on its own. `save` requests the stored version.
    load: async () => null,
    async save(id, change) {
      if (!change) return
      const owner = agentService.getOwner()
      const hasSignedOut = (): boolean => owner !== agentService.getOwner()
      // Without `edits`, the change replaces the stored exercise, so there is nothing to merge.
      const stored = change.edits && (await fetchStoredExercise(change))
      if (hasSignedOut()) throw new Error('The owner of this exercise has signed out')
      const savedExercise = mergeWithStored(stored, change)
      await sendChange(id, savedExercise)
      if (!hasSignedOut()) handleSavedChange(id, change, savedExercise)
    },
    // One of them can be `null`, which comes from `load`.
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
     * its state before the user's changes, so that only the differences are saved.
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
