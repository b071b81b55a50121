import type { ActionStore } from '@/core/store'

interface CategoryChange {
  category: { id: string }
}

type State = Record<string, never>

export const CategoriesStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async addCategory(_store: ActionStore<State>, _change: CategoryChange): Promise<void> {},
    async changeCategory(_store: ActionStore<State>, _change: CategoryChange): Promise<void> {},
    async injectCategoryStyle(
      _store: ActionStore<State>,
      _target: CategoryChange & { styleContainer: Element },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    CategoriesStore: typeof CategoriesStore
  }
}
