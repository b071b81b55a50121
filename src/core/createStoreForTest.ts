import type { RootStore } from '@/core/readerStore'
import { setRootStore } from '@/core/rootStore'
import { type AllStoreModules, createAppStore } from '@/core/store'

type Stub<M> = {
  [K in keyof M]?: K extends 'getters' | 'mutations' | 'actions'
    ? Partial<M[K]>
    : K extends 'state'
      ? () => object
      : M[K]
}

/**
 * Creates a store for a test. Its modules need only those keys that the test uses. It becomes the `store` of
 * `rootStore.ts`.
 */
export function createStoreForTest(modules: {
  [M in keyof AllStoreModules]?: Stub<AllStoreModules[M]>
}): RootStore {
  const store = createAppStore(modules) as RootStore
  setRootStore(store)
  return store
}
