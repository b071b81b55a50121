import type { RootStore } from '@/core/store'

/** The application's store, for services and plain modules; components use `useAppStore`. */
export let store: RootStore

export function setRootStore(created: RootStore): void {
  store = created
}
