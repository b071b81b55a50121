import type { LoginPopupState } from '@/core/constants/account/LoginPopupStates'

/** What the sign-in popup is opened with. */
export interface ConnectContext {
  initState?: LoginPopupState
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    Connect: ConnectContext
  }
}
