import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { AppStore } from '@/core/store'
import { LocalStorageKeys } from '@/core/utilities/LocalStorageKeys'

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
  CLIENT_NODE_ID: true,
  guest_session_guest_session: true,
  _pouch_check_localstorage: true,
  _pouch_owner: true,
  _pouch_db_prefix: true,
}

/** Leaves nothing of the user who has signed out. */
export async function clearUserData(_store: AppStore): Promise<void> {
  userGroups.forEach(UnifiedSettingService.clearGroup)
  LocalStorageKeys.removeExcept(keysToStay)
}
