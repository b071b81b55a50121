import type { ConfirmResult } from '@/session/UserService'

/** The server's response to the code of an emailed link. Without `data`, the server does not know the code. */
export interface ConfirmationTaskContext extends ConfirmResult {
  hashCode?: string
  closePopupCallback?: () => void
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    ConfirmationTaskPopup: ConfirmationTaskContext
  }
}
