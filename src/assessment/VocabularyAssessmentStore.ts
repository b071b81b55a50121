import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const VocabularyAssessmentStore = {
  state: (): State => ({}),
  getters: {
    getAssessmentPageHeader: (_state: State): { title?: string } => ({}),
    /** Absent until one was completed. */
    getLatestCompletedResult: (_state: State): { passedAt: number } | undefined => undefined,
  },
  mutations: {},
  actions: {
    async fetchAllUserResults(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    VocabularyAssessmentStore: typeof VocabularyAssessmentStore
  }
}
