import type { AppStore as ReaderStore } from '@/core/readerStore'
import { registerReaderModules, type AppStore } from '@/core/store'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { setReaderParts } from '@/reader/parts/ReaderParts'

let loading: Promise<ReaderStore> | undefined

async function loadStoresAndComponents(store: AppStore): Promise<ReaderStore> {
  const [{ readerStores }, { readerParts }] = await Promise.all([
    import('@/start/readerStores'),
    import('@/start/readerParts'),
    loadRecordTools(),
  ])
  setReaderParts(readerParts)
  registerReaderModules(store, readerStores)
  const readerStore = store as ReaderStore
  await readerStore.dispatch('ReadingSettingsStore/setBookFonts')
  return readerStore
}

/**
 * Loads the store modules and components of the reader. Later calls return the same promise; after a failure, the next
 * call tries again.
 */
export function loadReaderStores(store: AppStore): Promise<ReaderStore> {
  loading ??= loadStoresAndComponents(store).catch((error) => {
    loading = undefined
    throw error
  })
  return loading
}
