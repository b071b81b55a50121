import type { RootStore } from '@/core/store'

/** The store of the application, for services and functions. Components use `useAppStore` instead. */
export let store: RootStore

export function setRootStore(created: RootStore): void {
  store = created
}
