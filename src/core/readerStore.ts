import { useStore } from 'vuex'
import type * as store from '@/core/store'

/** The store with the modules that come late: for the code that comes with them, first of all the reader's. */
export type ReadStore = store.ReadStore<store.LateStoreName>
export type AppStore = store.AppStore<store.LateStoreName>
export type ActionStore<State> = store.ActionStore<State, store.LateStoreName>
export type RootStore = store.RootStore<store.LateStoreName>

export const useAppStore = (): RootStore => useStore() as unknown as RootStore
