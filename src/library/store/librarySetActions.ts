import type { ActionStore } from '@/core/store'
import type { ComposedSyllabus } from '@/library/store/libraryMutations'
import type { LibraryState } from '@/library/store/LibraryState'

export const librarySetActions = {
  /** Gives the id of the new set. */
  async createSet(_store: ActionStore<LibraryState>): Promise<string | undefined> {
    return undefined
  },
  /** Gives the id of the copy. */
  async createCopy(
    _store: ActionStore<LibraryState>,
    _original: { originalSetId: string },
  ): Promise<string | undefined> {
    return undefined
  },

  async actualizeSyllabus(
    store: ActionStore<LibraryState>,
    edit: { studyCourse: ComposedSyllabus },
  ): Promise<void> {
    store.commit('LibraryStore/actualizeSyllabus', edit)
  },
}
