import { setRunningStore } from '@/core/runningStore'
import { createAppStore, type RunningStore, type StoreModules } from '@/core/store'

type Stub<M> = {
  [K in keyof M]?: K extends 'getters' | 'mutations' | 'actions'
    ? Partial<M[K]>
    : K extends 'state'
      ? () => object
      : M[K]
}

/** A store of the given modules, whole or only with the keys that a test needs; services see it too. */
export function createTestStore(modules: {
  [M in keyof StoreModules]?: Stub<StoreModules[M]>
}): RunningStore {
  const store = createAppStore(modules)
  setRunningStore(store)
  return store
}
