import type { ActionStore, AppStore } from '@/core/store'

interface State {
  text: string
  shouldTriggerInput: boolean
  foundNothing: boolean
  isPopupShown: boolean
}

/** What is searched for, in the library or in the open book. */
export const SwSearchStore = {
  state: (): State => ({ text: '', shouldTriggerInput: true, foundNothing: false, isPopupShown: false }),
  getters: {
    getSearchText: (state: State): string => state.text,
    /** False while a text waits for the search page: the open book is not searched for it. */
    getShouldTriggerInput: (state: State): boolean => state.shouldTriggerInput,
    getFoundNothing: (state: State): boolean => state.foundNothing,
    /** Something of the search lies over the page. */
    isPopupShown: (state: State): boolean => state.isPopupShown,
  },
  mutations: {
    setText(state: State, text: string): void {
      state.text = text
    },
    setShouldTriggerInput(state: State, shouldTrigger: boolean): void {
      state.shouldTriggerInput = shouldTrigger
    },
    setFoundNothing(state: State, isNothing: boolean): void {
      state.foundNothing = isNothing
    },
    setIsPopupShown(state: State, isShown: boolean): void {
      state.isPopupShown = isShown
    },
  },
  actions: {
    async setSearchText(store: ActionStore<State>, text: string): Promise<void> {
      store.commit('SwSearchStore/setText', text.trim())
    },
  },
  onSignOut: (store: AppStore): void => store.commit('SwSearchStore/setText', ''),
}

declare module '@/core/store' {
  interface StoreModules {
    SwSearchStore: typeof SwSearchStore
  }
}
