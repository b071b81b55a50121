import type { RouteLocationNormalized } from 'vue-router'
import type { RunningStore } from '@/core/store'

/** Reads what a page shows before the page is drawn; the answer reaches it as its props. */
export type PageDataStep = (store: RunningStore, to: RouteLocationNormalized) => Promise<object>

declare module 'vue-router' {
  interface RouteMeta {
    loadDataStep?: () => Promise<PageDataStep>
    pageData?: object
    /** Asks for what takes longest while the way to the page is cleared. */
    beginAhead?: (store: RunningStore, to: RouteLocationNormalized) => void
    /** A page whose data was read anew is built anew. */
    readingNumber?: number
    /** The page follows its parameters itself, and is not built anew when they change. */
    isOnePage?: boolean
    /** The page finds its place by itself. */
    hasOwnScroll?: boolean
    /** The modules that come late are there before the page is. */
    needsReaderStores?: boolean
    /** Everybody without it is sent to the default route. */
    role?: 'admin' | 'editor'
  }
}
