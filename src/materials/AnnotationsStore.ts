import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const AnnotationsStore = {
  state: (): State => ({}),
  getters: {
    /** The annotations that start where the locator starts. */
    annotationsIdsByLocator:
      (_state: State) =>
      (_locator: string | null, _publicationId: string): string[] => [],
  },
  mutations: {
    /** A signal: the marks of that paragraph show these annotations as active. */
    selectActiveAnnotation(_state: State, _active: { annIds: string[]; targetParaId: string }): void {},
  },
  actions: {
    async setActiveAnnIds(_store: ActionStore<State>, _active: Record<string, string[]>): Promise<void> {},
    async injectAnnotationStyles(
      _store: ActionStore<State>,
      _target: { styleContainer: Element; bookId: string },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    AnnotationsStore: typeof AnnotationsStore
  }
}
