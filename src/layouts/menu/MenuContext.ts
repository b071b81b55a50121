import type { AppMode } from '@/core/constants/application/AppModes'
import type { Brand } from '@/core/constants/application/Brands'

/** The values that determine which entries the application menu has, and how they look. */
export interface MenuContext {
  currentRouteName: string
  /** The name of the current route, or of the next one while it is loading. */
  appState: string
  isNarrow: boolean
  isGuestUser: boolean
  isAdmin: boolean
  isEditor: boolean
  userName?: string
  /** The user's email address. */
  userDescription?: string
  /** The URL of the user's photo. */
  userPicture?: string
  isOnline: boolean
  brand: Brand | ''
  appMode: AppMode
  /** Whether this is the phone or desktop application. */
  isNative: boolean
  /** Whether this is the phone application. */
  isDevice: boolean
  isLibrarySetSupported: boolean
  /** Whether the library sets are loaded, and none is published yet. */
  isLibrarySetMissing: boolean
  /** Whether the user has opened a publication before. */
  hasRecentItem: boolean
}
