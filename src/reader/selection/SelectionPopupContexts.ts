import type { LookupTabId } from '@/core/constants/materials/LookupTabIds'
import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { MenuPosition } from '@/reader/parts/ReaderMenuParamsFactory'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Popups of later layers that the selection menu opens. */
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
