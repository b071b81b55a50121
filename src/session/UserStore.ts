import type { ActionStore } from '@/core/store'

export interface UserProfile {
  id?: string
  adminRole?: boolean
}

interface State {
  user: UserProfile
  runId: string
}

export const UserStore = {
  state: (): State => ({ user: {}, runId: '' }),
  getters: {
    getUser: (state: State): UserProfile => state.user,
    getUserId: (state: State): string => state.user.id ?? '',
    getRunId: (state: State): string => state.runId,
    isUserEmpty: (state: State): boolean => !Object.keys(state.user).length,
    isAuthenticated: (_state: State): boolean => false,
    isGuestUser: (_state: State): boolean => false,
    isLoggedIn: (_state: State): boolean => false,
  },
  mutations: {},
  actions: {
    async fillUserFromDb(_store: ActionStore<State>): Promise<void> {},
    async actualizeUser(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    UserStore: typeof UserStore
  }
}
