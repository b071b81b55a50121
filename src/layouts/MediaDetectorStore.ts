interface State {
  common: { narrow: boolean; normal: boolean; wide: boolean }
  library: { libraryColumnTwo: boolean; libraryColumnFour: boolean }
}

export interface MediaRecord {
  common?: Partial<State['common']>
  library?: Partial<State['library']>
  /** Not kept: only whoever follows the mutation itself hears of it. */
  isKeyboardMayBeOpen?: boolean
}

/** The screen class of the window, as the style sheet decides it; before the first look all flags are false. */
export const MediaDetectorStore = {
  state: (): State => ({
    common: { narrow: false, normal: false, wide: false },
    library: { libraryColumnTwo: false, libraryColumnFour: false },
  }),
  getters: {
    mediaSize: (state: State): State['common'] => state.common,
    additionalMediaSize: (state: State): State['library'] => state.library,
  },
  mutations: {
    setMedia(state: State, { common, library }: MediaRecord): void {
      Object.assign(state.common, common)
      Object.assign(state.library, library)
    },
  },
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    MediaDetectorStore: typeof MediaDetectorStore
  }
}
