import { type AppStore, registerStoreModule, useAppStore } from '@/core/store'
import { SubscriptionStore } from '@/session/subscriptions/SubscriptionStore'

/** Returns the store with `SubscriptionStore`, which is registered only by the pages that need it. */
export function useSubscriptionStore(): AppStore<'SubscriptionStore'> {
  const store = useAppStore()
  registerStoreModule(store, 'SubscriptionStore', SubscriptionStore)
  return store
}
