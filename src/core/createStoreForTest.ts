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

/** A store of the given modules, whole or only with the keys that a test needs; services see it too. */
export function createStoreForTest(modules: {
  [M in keyof AllStoreModules]?: Stub<AllStoreModules[M]>
}): RootStore {
  const store = createAppStore(modules) as RootStore
  setRootStore(store)
  return store
}
