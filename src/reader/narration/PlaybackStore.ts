import type { PublicationLocator } from '@/reader/text/LocatorModel'
import type { ActionStore } from '@/core/store'

interface Passage {
  locator?: PublicationLocator
  endLocator?: PublicationLocator
}

type State = Record<string, never>

export const PlaybackStore = {
  state: (): State => ({}),
  getters: {
    isPlaying: (_state: State): boolean => false,
  },
  mutations: {},
  actions: {
    async playFromLocator(_store: ActionStore<State>, _passage: Passage): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    PlaybackStore: typeof PlaybackStore
  }
}
