import type { ActionStore } from '@/core/store'
import type { RangeLocator } from '@/reader/text/LocatorModel'

interface ReadingPosition {
  openLocator: string | null
  requiredLocator: string
  readingArea: RangeLocator | null
}

type State = Record<string, never>

export const ProgressStore = {
  state: (): State => ({}),
  getters: {
    getReadingArea: (_state: State): RangeLocator | null => null,
    getCurrentProgressRanges:
      (_state: State) =>
      (_publication: { publicationId: string; type: string }): { range: string }[] => [],
  },
  mutations: {
    resetStore(_state: State): void {},
  },
  actions: {
    async loadPreviousReadingPosition(
      _store: ActionStore<State>,
      _publication: { publicationId: string; publicationType: string },
    ): Promise<ReadingPosition | undefined> {
      return undefined
    },
    async fetchProgressSummaryByPublicationId(
      _store: ActionStore<State>,
      _publication: { publicationId: string },
    ): Promise<{ readPercent: number }> {
      return { readPercent: 0 }
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ProgressStore: typeof ProgressStore
  }
}
