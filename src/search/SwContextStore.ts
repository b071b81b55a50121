import type { ActionStore } from '@/core/store'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'

interface State {
  /** The language of the books to search. Empty until the search page has been shown. */
  lang: string
  /** True as soon as the header of the search page was shown. The search page waits for it. */
  topBarInitiated: boolean
  /** The book in which the search bar of the reader searches, or an empty string. */
  openedPublicationId: string
}

type Store = ActionStore<State>

/** Where the search looks: in which language, or in which book. */
export const SwContextStore = {
  state: (): State => ({ lang: '', topBarInitiated: false, openedPublicationId: '' }),
  getters: {
    getLang: (state: State): string => state.lang,
    topBarInitiated: (state: State): boolean => state.topBarInitiated,
    getOpenedPublicationId: (state: State): string => state.openedPublicationId,
    /** Returns the name that `SwFilterStore` uses for a category. Not used at present. */
    getNormalizedCategory: (_state: State) => encodeStringToPath,
  },
  mutations: {
    setLang(state: State, lang: string): void {
      state.lang = lang
    },
    setTopBarInitiated(state: State, isInitiated: boolean): void {
      state.topBarInitiated = isInitiated
    },
    setOpenedPublicationId(state: State, id: string): void {
      state.openedPublicationId = id
    },
  },
  actions: {
    async setOpenedPublicationId(store: Store, id: string): Promise<void> {
      store.commit('SwContextStore/setOpenedPublicationId', id)
    },
    // Dispatched when the user scrolls the search results. `SearchPageComponent` subscribes to these actions.
    async segmentScrollUp(_store: Store): Promise<void> {},
    async segmentScrollDown(_store: Store): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    SwContextStore: typeof SwContextStore
  }
}
