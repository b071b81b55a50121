import { loadRouteLocation, type Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { AppStore } from '@/core/store'
import { loadReaderStores } from '@/start/loadReaderStores'

/** So that a press on a cover waits for the book alone. What fails now is fetched with the first book. */
export async function preloadReader(store: AppStore, router: Router): Promise<void> {
  const page = router.resolve({ name: RouteNames.PRESENT_PUBLICATION })
  try {
    await loadReaderStores(store)
    await Promise.all([AssetsManager.preloadCode(), loadRouteLocation(page), page.meta.importDataLoader?.()])
  } catch {
    // Without a network there is no book to open either.
  }
}
