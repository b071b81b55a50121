import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { getKeysToStay, runStoreHooks, type AppStore } from '@/core/store'

/**
 * Deletes the user's settings and local storage. Must run before other tabs reload, because these would load the data
 * again.
 */
export function clearSettingsAndStorage(store: AppStore): void {
  const keysToStay = getKeysToStay(store)
  UnifiedSettingService.clearGroupsExcept(keysToStay)
  LocalStorageKeys.removeExcept(Object.fromEntries(keysToStay.map((key) => [key, true])))
}

/**
 * Resets the store modules after a sign-out. Then deletes the settings and local storage again, because some modules
 * save their new state there.
 */
export async function clearUserData(store: AppStore): Promise<void> {
  await runStoreHooks(store, 'onSignOut')
  clearSettingsAndStorage(store)
}
