import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { getKeysToStay, runStoreHooks, type AppStore } from '@/core/store'

/** First: other tabs that load again must find nothing of him either. */
export function clearUserStorage(store: AppStore): void {
  const keysToStay = getKeysToStay(store)
  UnifiedSettingService.clearGroupsExcept(keysToStay)
  LocalStorageKeys.removeExcept(Object.fromEntries(keysToStay.map((key) => [key, true])))
}

/** Leaves nothing of the user who has signed out. */
export async function clearUserData(store: AppStore): Promise<void> {
  await runStoreHooks(store, 'onSignOut')
  clearUserStorage(store)
}
