import { AssetsManager } from '@/assets/AssetsManager'
import type { AppStore } from '@/core/store'
import { loadReaderStores } from '@/start/loadReaderStores'

/** So that a press on a cover waits for the book alone. What fails now is fetched with the first book. */
export async function preloadReader(store: AppStore): Promise<void> {
  try {
    await loadReaderStores(store)
    await Promise.all([
      AssetsManager.preload(),
      import('@/reader/opening/loadReaderPage'),
      import('@/reader/view/page/SlugPage.vue'),
    ])
  } catch {
    // Without a network there is no book to open either.
  }
}
