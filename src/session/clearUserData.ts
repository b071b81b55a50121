import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import { hasStoreModule, type AppStore } from '@/core/store'
import { sessionFollowers } from '@/session/sessionFollowers'

const logger = getLogger('UserStore')

const userGroups = [
  'ManagePublicationsSettings',
  'AudioSettings',
  'ReaderSettings',
  'ExpandedNotesSettings',
  'ReadingProgress',
  'recentBookDumpData',
]

/** What belongs to the device and its guest. Without the last two the guest's own documents would be destroyed. */
const keysToStay = {
  AppSettings_AppSettings: true,
  CLIENT_NODE_ID: true,
  guest_session_guest_session: true,
  _pouch_check_localstorage: true,
  _pouch_owner: true,
  _pouch_db_prefix: true,
}

/** Leaves nothing of the user who has signed out. */
export async function clearUserData(store: AppStore): Promise<void> {
  await sessionFollowers.clearCacheData().catch((error) => logger.error(`Cached data stayed: ${error}`))
  store.commit('ProgressStore/resetStore')
  store.commit('SubscriptionStore/resetStore')
  store.commit('RecentBookStore/resetRecentBooks')
  store.commit('FavouritePublicationsStore/setFavouritePublications', {})
  if (hasStoreModule(store, 'ReadingSettingsStore')) {
    await store.dispatch('ReadingSettingsStore/resetReadingSettings')
  }
  await store.dispatch('OpenManagePublicationsStore/reset')
  userGroups.forEach(UnifiedSettingService.clearGroup)
  LocalStorageKeys.removeExcept(keysToStay)
  await store.dispatch('LibraryStore/destroyStates', [
    ManagePublicationsStates.LIBRARY,
    ManagePublicationsStates.COMPILATIONS,
  ])
}
