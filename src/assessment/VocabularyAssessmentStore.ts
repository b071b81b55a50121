type State = Record<string, never>

export const VocabularyAssessmentStore = {
  state: (): State => ({}),
  getters: {
    getAssessmentPageHeader: (_state: State): { title?: string } => ({}),
  },
  mutations: {},
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    VocabularyAssessmentStore: typeof VocabularyAssessmentStore
  }
}
