interface State {
  common: { narrow: boolean; normal: boolean; wide: boolean }
  library: { libraryColumnTwo: boolean; libraryColumnFour: boolean }
}

export interface MediaRecord {
  common?: Partial<State['common']>
  library?: Partial<State['library']>
  /**
   * Whether the window may have changed because of the on-screen keyboard. Not stored: it is for the reader, which
   * subscribes to the mutation and then keeps the text selection.
   */
  isKeyboardMayBeOpen?: boolean
}

/** The size classes of the window, as defined in `MediaDetector.css`. All are false until they are first detected. */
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
