import type { RouteLocationNormalized } from 'vue-router'
import type { RootStore } from '@/core/store'

/** Reads what a page shows before the page is drawn; the answer reaches it as its props. */
export type PageDataLoader = (store: RootStore, to: RouteLocationNormalized) => Promise<object>

declare module 'vue-router' {
  interface RouteMeta {
    importDataLoader?: () => Promise<PageDataLoader>
    pageData?: object
    /** Asks for what takes longest while the way to the page is cleared. */
    preload?: (store: RootStore, to: RouteLocationNormalized) => void
    /** A page whose data was read anew is built anew. */
    pageDataVersion?: number
    /** The page follows its parameters itself, and is not built anew when they change. */
    handlesParams?: boolean
    /** The page finds its place by itself. */
    restoresScroll?: boolean
    /** The modules that come late are there before the page is. */
    needsReaderStores?: boolean
    /** Everybody without it is sent to the default route. */
    role?: 'admin' | 'editor'
  }
}
