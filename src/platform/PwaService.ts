import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { ReadStore } from '@/core/store'
import { pathJoin } from '@/core/utilities/pathJoin'
import { serviceWorker } from '@/platform/serviceWorker'

interface ShownPage {
  route: Pick<RouteLocationNormalizedLoaded, 'name'>
  store: ReadStore
}

const pagesToCache: string[] = [
  'compilations',
  RouteNames.MANAGE_COMPILATION,
  RouteNames.MANAGE_ABOUT,
  RouteNames.SEARCH,
]

/** Offers the page to the service worker, so that it opens later without a network. */
function cachePage({ route, store }: ShownPage): void {
  const name = String(route.name)
  if (!pagesToCache.includes(name) || !store.getters['ContextStore/isOnline']) return
  const address = new URL(store.getters['ContextStore/getClientReaderUrl'])
  address.pathname = pathJoin([address.pathname, name])
  serviceWorker.post({ type: 'CACHE_URLS', payload: { urlsToCache: [`${address}/`] } })
}

export const PwaService = {
  cachePage,

  /** For the first visit, on which the worker takes control after the page has come. */
  cachePageOnServiceWorkerInstalled(page: ShownPage): void {
    if (page.store.getters['ContextStore/isOnline']) serviceWorker.onControllerChange(() => cachePage(page))
  },

  removeCacheStorageByCacheName(cacheName: string): void {
    if (cacheName) serviceWorker.post({ type: 'REMOVE_CACHE_STORAGE_BY_CACHE_NAME', payload: { cacheName } })
  },
}
