import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { ReadStore } from '@/core/store'
import { pathJoin } from '@/core/utilities/pathJoin'
import { serviceWorker } from '@/platform/serviceWorker'

interface ShownPage {
  route: Pick<RouteLocationNormalizedLoaded, 'name'>
  store: ReadStore
}

/** The names of the routes that `cachePage` caches. */
const pagesToCache: string[] = [
  // No route has this name at present.
  'compilations',
  RouteNames.MANAGE_COMPILATION,
  RouteNames.MANAGE_ABOUT,
  RouteNames.SEARCH,
]

/** Asks the service worker to cache the page, so that it can be opened offline. */
function cachePage({ route, store }: ShownPage): void {
  const name = String(route.name)
  if (!pagesToCache.includes(name) || !store.getters['ContextStore/isOnline']) return
  const url = new URL(store.getters['ContextStore/getClientReaderUrl'])
  url.pathname = pathJoin([url.pathname, name])
  serviceWorker.post({ type: 'CACHE_URLS', payload: { urlsToCache: [`${url}/`] } })
}

export const PwaService = {
  cachePage,

  /** On the first visit, the service worker is only ready after the page has loaded. This caches the page then. */
  cachePageOnServiceWorkerInstalled(page: ShownPage): void {
    if (page.store.getters['ContextStore/isOnline']) serviceWorker.onControllerChange(() => cachePage(page))
  },

  removeCacheStorageByCacheName(cacheName: string): void {
    if (cacheName) serviceWorker.post({ type: 'REMOVE_CACHE_STORAGE_BY_CACHE_NAME', payload: { cacheName } })
  },
}
