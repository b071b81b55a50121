import type { LoginPopupState } from '@/core/constants/account/LoginPopupStates'

/** The popup context of the sign-in popup. */
export interface ConnectContext {
  initState?: LoginPopupState
  /** False if the user should stay on the same page after signing in. */
  needRouteChange?: boolean
  /**
   * Awaited after a sign-in, before the popup closes. A popup with this function needs `needRouteChange: false`.
   * Otherwise, it can close earlier, and the function is not called.
   */
  loginCallback?: () => unknown
  /** The URL to which a provider returns after the sign-in. By default, the current page. */
  returnUrl?: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    Connect: ConnectContext
  }
}
