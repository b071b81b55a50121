import type { RunningStore } from '@/core/store'

/** The application's store, for services and plain modules; components use `useAppStore`. */
export let store: RunningStore

export function setRunningStore(created: RunningStore): void {
  store = created
}
