import type { ConfirmResult } from '@/session/UserService'

/** What has come of a link from a mail; without `data` the server does not know its code. */
export interface ConfirmationTaskContext extends ConfirmResult {
  hashCode?: string
  closePopupCallback?: () => void
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    ConfirmationTaskPopup: ConfirmationTaskContext
  }
}
