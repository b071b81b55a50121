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
    async pause(_store: ActionStore<State>): Promise<void> {},
    async preloadAlignment(
      store: ActionStore<State>,
      { bookId, paraId }: { bookId: string; paraId: string },
    ): Promise<void> {
      const directionRange = { from: 0, to: 0 }
      await store.dispatch('PublicationStore/getBookAlignmentByContentRequest', {
        bookId,
        paraId,
        directionRange,
      })
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    PlaybackStore: typeof PlaybackStore
  }
}
