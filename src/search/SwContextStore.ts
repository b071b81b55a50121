import type { ActionStore } from '@/core/store'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'

interface State {
  /** The library language in which one searches; empty until the search page has been shown. */
  lang: string
  topBarInitiated: boolean
  /** The book whose passages are listed, as long as somebody steps through them. */
  openedPublicationId: string
}

type Store = ActionStore<State>

/** Where one searches. */
export const SwContextStore = {
  state: (): State => ({ lang: '', topBarInitiated: false, openedPublicationId: '' }),
  getters: {
    getLang: (state: State): string => state.lang,
    topBarInitiated: (state: State): boolean => state.topBarInitiated,
    getOpenedPublicationId: (state: State): string => state.openedPublicationId,
    /** The name by which the filter of the search knows a category. */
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
    // The page around the results listens to these two.
    async segmentScrollUp(_store: Store): Promise<void> {},
    async segmentScrollDown(_store: Store): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    SwContextStore: typeof SwContextStore
  }
}
