import { useStore } from 'vuex'
import type * as store from '@/core/store'

/**
 * The store types of `@/core/store`, but with the modules that are loaded with the reader or a single page. Only code
 * that is loaded together with these modules may use them.
 */
export type ReadStore = store.ReadStore<store.LateStoreName>
export type AppStore = store.AppStore<store.LateStoreName>
export type ActionStore<State> = store.ActionStore<State, store.LateStoreName>
export type RootStore = store.RootStore<store.LateStoreName>

export const useAppStore = (): RootStore => useStore() as unknown as RootStore
