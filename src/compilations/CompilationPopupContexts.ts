import type { PopupNames } from '@/core/constants/navigation/PopupNames'

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.COMPILATION_ITEM_MENU]: {
      /** The popup opens at this element. */
      activatorSelector: string
      compilation: { id: string; audio?: boolean }
      audio?: boolean
    }
    [PopupNames.COMPILATION_COVER_CHANGER_POPUP]: {
      compilation: { title: string; description: string; coverFileName: string }
    }
  }
}
