import type { PopupName } from '@/core/constants/navigation/PopupNames'

/** The context of the popup in which the user chooses the language for translations. */
export interface TranslatePopupContext {
  /** A popup that is hidden while this one is open, and shown again when it closes. */
  parentPopup?: PopupName
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    TranslatePopup: TranslatePopupContext
  }
}
