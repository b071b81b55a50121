import type { PopupName } from '@/core/constants/navigation/PopupNames'

/** What the choice of a translation language is opened with. */
export interface TranslatePopupContext {
  /** Waits unseen behind it, and comes back after it. */
  parentPopup?: PopupName
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    TranslatePopup: TranslatePopupContext
  }
}
