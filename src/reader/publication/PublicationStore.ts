import type { RouteLocationRaw } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'

type State = Record<string, never>

export const PublicationStore = {
  state: (): State => ({}),
  getters: {
    getPreviousRoute: (_state: State): RouteLocationRaw => ({ name: RouteNames.MANAGE_PUBLICATION }),
  },
  mutations: {},
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    PublicationStore: typeof PublicationStore
  }
}
