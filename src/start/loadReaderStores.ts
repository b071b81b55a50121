import { registerStoreTable, type AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { loadRecordTools } from '@/progress/store/recordTools'
import { setReaderParts } from '@/reader/ReaderParts'

const loaded = PromiseUtils.createDeferred()
let loading: Promise<void> | undefined

async function load(store: AppStore): Promise<void> {
  const [{ readerStores }, { readerParts }] = await Promise.all([
    import('@/start/readerStores'),
    import('@/start/readerParts'),
    loadRecordTools(),
  ])
  setReaderParts(readerParts)
  registerStoreTable(store, readerStores)
  await store.dispatch('ReadingSettingsStore/setBookFonts')
  loaded.resolve()
}

/** Once for all; after a failure the next call tries again. */
export function loadReaderStores(store: AppStore): Promise<void> {
  loading ??= load(store).catch((error) => {
    loading = undefined
    throw error
  })
  return loading
}

/** For what can wait until somebody else has asked for them. */
export const whenReaderStoresLoaded = (): Promise<void> => loaded.promise
