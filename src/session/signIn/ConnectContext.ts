import type { LoginPopupState } from '@/core/constants/account/LoginPopupStates'

/** What the sign-in popup is opened with. */
export interface ConnectContext {
  initState?: LoginPopupState
  /** False for who must stay on his page after the sign-in. */
  needRouteChange?: boolean
  /** Awaited after a sign-in, before the popup closes. */
  loginCallback?: () => unknown
  /** Where a provider sends back who signs in there; without it to the page that is shown. */
  returnUrl?: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    Connect: ConnectContext
  }
}
