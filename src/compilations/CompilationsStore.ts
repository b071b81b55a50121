import '@/compilations/CompilationPopupContexts'
import '@/compilations/confirmRemovals'
import { createCompilationsState } from '@/compilations/store/CompilationsState'
import { compilationsMutations } from '@/compilations/store/compilationsMutations'
import { editActions } from '@/compilations/store/editActions'
import { editMutations } from '@/compilations/store/editMutations'
import { readingActions } from '@/compilations/store/readingActions'
import { readingGetters } from '@/compilations/store/readingGetters'
import { compilationGetters } from '@/compilations/store/compilationGetters'
import { requestActions } from '@/compilations/store/requestActions'
import { sharingActions } from '@/compilations/store/sharingActions'
import type { AppStore } from '@/core/readerStore'
import type { DocumentArrival } from '@/core/store'
import { documentPrefixes } from '@/data/documents/documentIds'
import type { PublicationTypeStore } from '@/reader/publication/PublicationTypeStore'

const typeStore = {
  state: createCompilationsState,
  getters: { ...readingGetters, ...compilationGetters },
  mutations: { ...compilationsMutations, ...editMutations },
  actions: { ...requestActions, ...sharingActions, ...readingActions, ...editActions },
} satisfies PublicationTypeStore

/**
 * The user's compilations, the one that is open in the reader, and its unsaved changes. In this module, `selections`
 * are the items of a compilation: its excerpts and sections.
 */
export const CompilationsStore = {
  ...typeStore,

  async onDocuments(store: AppStore, { documents, areOthersOutdated }: DocumentArrival): Promise<void> {
    const hasCompilation = documents.some(({ _id }) => _id.startsWith(documentPrefixes.compilation))
    if (areOthersOutdated || hasCompilation) {
      await store.dispatch('CompilationsStore/initCompilations')
    }
  },
  onReaderReset(store: AppStore): void {
    store.commit('CompilationsStore/setIsEditMode', false)
  },
  onSignOut(store: AppStore): void {
    // Must come first: it copies the open compilation to the edit context, which the next mutation empties.
    store.commit('CompilationsStore/setIsEditMode', false)
    store.commit('CompilationsStore/reinitCompilationItem', [])
    store.commit('CompilationsStore/resetSelections')
    store.commit('CompilationsStore/setUrlForSharing', '')
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    CompilationsStore: typeof CompilationsStore
  }
}
