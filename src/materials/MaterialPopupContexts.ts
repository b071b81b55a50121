import type { PopupNames } from '@/core/constants/navigation/PopupNames'

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.ANNOTATION_INFO_POPUP]: {
      annotationIds: string[]
      /** The popup stands below the second element or above the first one; each is the only one of its class. */
      firstAttachableElementClass: string
      secondAttachableElementClass: string
      blockId: string
      paraId: string
      /** Whether a list of the side panel has opened it. */
      openFromExtras: boolean
    }
    [PopupNames.BOOKMARK_POPUP]: {
      /** The bookmark that the list shows as chosen. */
      activeId: string
    }
  }
}
