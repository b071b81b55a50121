import { store } from '@/core/runningStore'
import { hasStoreModule } from '@/core/store'
import { joinMaterials } from '@/data/documents/joinMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import { savedSet } from '@/data/savedSet'
import type { EssayTaskMaterial } from '@/materials/records/EssayTaskMaterial'
import type { FlashcardMaterial, QuizMaterial } from '@/materials/records/TestMaterial'
import { MaterialsRequestService } from '@/materials/saving/MaterialsRequestService'
import { createRequest, readStudyContent } from '@/materials/saving/savedMaterials'

/** A refusal comes like any other answer. */
async function expectTaken(request: Promise<HttpResponse>, what: string): Promise<void> {
  const { data } = await request
  if (isRefusal(data)) throw new Error(`The server did not take the ${what}`)
}

/** The notes of a paragraph, by book. What is read is shown at once: the set is whole before the next change. */
export const savedParaNotes = savedSet<StoredMaterial[]>({
  async load(bookId) {
    savedEssayTasks.forgetStored()
    savedTests.forgetStored()
    const { materials, details } = await readStudyContent(bookId)
    if (hasStoreModule(store, 'MaterialsStore')) {
      await store.dispatch('MaterialsStore/showStudyMaterials', { bookId, materials, details })
    }
    return materials.comments ?? []
  },
  save: (bookId, comments) =>
    expectTaken(
      MaterialsRequestService.processParaNoteRequest({ paragraphNotes: comments }, createRequest(bookId)),
      'paragraph notes',
    ),
  join: (stored, mine) => joinMaterials(mine, stored, false),
})

interface RecordRequests<T> {
  persist: (record: T) => Promise<HttpResponse>
  remove: (id: string) => Promise<HttpResponse>
}

/** Records that are stored one by one. A list that was asked for before the last change does not know of it. */
function savedRecords<T extends { id: string }>({ persist, remove }: RecordRequests<T>) {
  const changes = new Map<string, { record: T | null; isStored: boolean }>()
  const set = savedSet<T | null>({
    load: async () => null,
    async save(id, record) {
      await expectTaken(record ? persist(record) : remove(id), record ? 'exercise' : 'deletion')
      const change = changes.get(id)
      if (change?.record === record) change.isStored = true
    },
    join: (_stored, mine) => mine,
  })
  const save = (id: string, record: T | null): Promise<void> => {
    changes.set(id, { record, isStored: false })
    return set.save(id, record)
  }
  return {
    /** Settles when this state or a newer one is stored, or has failed. */
    save: (record: T): Promise<void> => save(record.id, record),
    remove: (id: string): Promise<void> => save(id, null),
    /** A list that is asked for from now on holds what is stored by now. */
    forgetStored(): void {
      for (const [id, { isStored }] of changes) if (isStored) changes.delete(id)
    },
    forgetAll: (): void => changes.clear(),
    /** What was changed here and may be missing in the list; null stands for what is gone. */
    listChanges: (): [id: string, record: T | null][] => [...changes].map(([id, { record }]) => [id, record]),
  }
}

export const savedEssayTasks = savedRecords<EssayTaskMaterial>({
  persist: MaterialsRequestService.processEssayTaskRequest,
  remove: (id) => RestClient.restRequest('GET', 'ManageEssayTask', 'removeEssayTask', { id }),
})

export const savedTests = savedRecords<QuizMaterial | FlashcardMaterial>({
  persist: MaterialsRequestService.processTestChangeRequest,
  remove: (id) => RestClient.restRequest('POST', 'ManageTests', 'removeTests', { id }),
})
