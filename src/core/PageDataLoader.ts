import type { RouteLocationNormalized } from 'vue-router'
import type { RootStore } from '@/core/store'

/** Loads the data of a page before the page is rendered. The result becomes the props of the page. */
export type PageDataLoader = (store: RootStore, to: RouteLocationNormalized) => Promise<object>

declare module 'vue-router' {
  interface RouteMeta {
    /** Imports the code that loads the data of the page. */
    importDataLoader?: () => Promise<PageDataLoader>
    /** The result of the data loader. */
    pageData?: object
    /** Requests the slowest files of the page while the navigation guards are still running. */
    preload?: (store: RootStore, to: RouteLocationNormalized) => void
    /** Changes when the page data was loaded again. The page component is then created again. */
    pageDataVersion?: number
    /** Whether the page reacts to changed route parameters itself. If not, its component is created again. */
    handlesParams?: boolean
    /** Whether the page restores its scroll position itself, instead of the router. */
    restoresScroll?: boolean
    /** Whether the store modules of the reader must be loaded before the page opens. */
    needsReaderStores?: boolean
    /** The role that the page requires. Users without it are sent to the default route. */
    role?: 'admin' | 'editor'
  }
}
