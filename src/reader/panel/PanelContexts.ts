import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { IconName } from '@/controls/icons/icons'
import type { ExtrasTabName } from '@/reader/parts/ReaderParts'

export interface ExtendingMenuItem {
  key: string
  link: IconName
  tooltipText: string
  disabled?: boolean
  handler: (displayContext: unknown) => unknown
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    /** The context can have more properties, which only the tab uses. */
    [PopupNames.EXTRAS_POPUP]: { extrasComponentName: ExtrasTabName; extrasHeaderTitle: string }
    [PopupNames.EXTENDING_MENU]: { extendedMenuItems: ExtendingMenuItem[]; displayContext?: unknown }
  }
}
