import type { LookupTabId } from '@/core/constants/materials/LookupTabIds'
import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { MenuPosition } from '@/reader/parts/ReaderMenuParamsFactory'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/**
 * The popup contexts of three popups that the selection menu opens. They are declared here, because the popups belong
 * to later layers, from which the menu must not import anything.
 */
declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.CREATE_ANNOTATION_POPUP]: {
      /** Null for a new annotation of the selected text. */
      annotation: MenuState['annotation']
      menuPosition: MenuPosition
    }
    [PopupNames.DICTIONARY_POPUP]: { activeTabId?: LookupTabId }
    [PopupNames.TYPO_POPUP]: { locators: InTextRangeLocator; bookId: string; paraId: string }
  }
}
