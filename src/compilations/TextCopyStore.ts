import type { ReadStore } from '@/core/store'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

type State = Record<string, never>

export const TextCopyStore = {
  state: (): State => ({}),
  getters: {
    getSelectedText:
      (_state: State, store: ReadStore) =>
      ({ locator }: { locator: InTextRangeLocator; bookId: string }): string =>
        store.getters['BookStore/getTextByRangeLocator'](locator),
  },
  mutations: {},
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    TextCopyStore: typeof TextCopyStore
  }
}
