import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const AssessmentStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async initLatestResult(_store: ActionStore<State>): Promise<void> {},
    async startActualizeAssessmentHistory(_store: ActionStore<State>): Promise<void> {},
    async stopActualizeAssessmentHistory(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    AssessmentStore: typeof AssessmentStore
  }
}
