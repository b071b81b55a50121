import { type AppStore, registerStoreModule, useAppStore } from '@/core/store'
import { SubscriptionStore } from '@/session/subscriptions/SubscriptionStore'

/** The store with the preferences for reports and news, which few pages need. */
export function useSubscriptionStore(): AppStore<'SubscriptionStore'> {
  const store = useAppStore()
  registerStoreModule(store, 'SubscriptionStore', SubscriptionStore)
  return store
}
