import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { IconName } from '@/controls/icons/icons'
import type { ExtrasTabName } from '@/reader/parts/ReaderParts'

/** An entry of `ExtendingMenu`. */
export interface ExtendingMenuItem {
  key: string
  /** The icon. */
  link: IconName
  /** The visible label. */
  tooltipText: string
  disabled?: boolean
  /** Called after a click, with the `displayContext` of the popup. */
  handler: (displayContext: unknown) => unknown
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    /** The context can have more properties, which only the tab uses. */
    [PopupNames.EXTRAS_POPUP]: { extrasComponentName: ExtrasTabName; extrasHeaderTitle: string }
    [PopupNames.EXTENDING_MENU]: { extendedMenuItems: ExtendingMenuItem[]; displayContext?: unknown }
  }
}
