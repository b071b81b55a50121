import type { ActionStore, AppStore } from '@/core/store'

interface State {
  text: string
  shouldTriggerInput: boolean
  /** Whether the search in the open book has found nothing. */
  foundNothing: boolean
  isPopupShown: boolean
}

/** The text for which the user searches, in the library or in the open book. */
export const SwSearchStore = {
  state: (): State => ({ text: '', shouldTriggerInput: true, foundNothing: false, isPopupShown: false }),
  getters: {
    getSearchText: (state: State): string => state.text,
    /** False while the search page is about to open with a new text. The open book is then not searched. */
    getShouldTriggerInput: (state: State): boolean => state.shouldTriggerInput,
    getFoundNothing: (state: State): boolean => state.foundNothing,
    /** Whether a part of the search, such as its keyboard, covers the page. */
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
