import type { AppMode } from '@/core/constants/application/AppModes'
import type { Brand } from '@/core/constants/application/Brands'

/** Everything that decides what the application menu offers. */
export interface MenuContext {
  currentRouteName: string
  /** The name of the route that is shown or being entered. */
  appState: string
  isNarrow: boolean
  isGuestUser: boolean
  isAdmin: boolean
  isEditor: boolean
  userName?: string
  /** The address of the user's mail. */
  userDescription?: string
  userPicture?: string
  isOnline: boolean
  brand: Brand | ''
  appMode: AppMode
  /** Inside one of the shells. */
  isNative: boolean
  /** The phone application. */
  isDevice: boolean
  isLibrarySetSupported: boolean
  /** The library sets are loaded, and none is published yet. */
  isLibrarySetMissing: boolean
  hasRecentItem: boolean
}
