import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { getKeysToStay, runStoreHooks, type AppStore } from '@/core/store'

/**
 * Deletes the user's settings and local storage. Must run before other tabs reload, because these would load the data
 * again.
 */
export function clearUserStorage(store: AppStore): void {
  const keysToStay = getKeysToStay(store)
  UnifiedSettingService.clearGroupsExcept(keysToStay)
  LocalStorageKeys.removeExcept(Object.fromEntries(keysToStay.map((key) => [key, true])))
}

/** Deletes what the store modules and local storage contain about the user who has signed out. */
export async function clearUserData(store: AppStore): Promise<void> {
  await runStoreHooks(store, 'onSignOut')
  clearUserStorage(store)
}
