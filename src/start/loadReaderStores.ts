import { registerStoreModule, type AppStore, type StoreModules } from '@/core/store'

let loading: Promise<void> | undefined

async function load(store: AppStore): Promise<void> {
  const { readerStores } = await import('@/start/readerStores')
  for (const [name, module] of Object.entries(readerStores)) {
    registerStoreModule(store, name as keyof StoreModules, module)
  }
}

/** Once for all; after a failure the next call tries again. */
export function loadReaderStores(store: AppStore): Promise<void> {
  loading ??= load(store).catch((error) => {
    loading = undefined
    throw error
  })
  return loading
}
