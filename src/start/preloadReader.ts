import { loadRouteLocation, type Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { AppStore } from '@/core/store'
import { loadReaderStores } from '@/start/loadReaderStores'

/** Loads the code of the reader, so that after a click on a cover only the book itself has to load. */
export async function preloadReader(store: AppStore, router: Router): Promise<void> {
  const page = router.resolve({ name: RouteNames.PRESENT_PUBLICATION })
  try {
    await loadReaderStores(store)
    await Promise.all([AssetsManager.preloadCode(), loadRouteLocation(page), page.meta.importDataLoader?.()])
  } catch {
    // The code is requested again when the user opens a book.
  }
}
