import type { Router } from 'vue-router'
import { loadPopup } from '@/controls/popups/popupRegistry'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

/** In ms. Long, because the user may have looked away while the page loaded. */
const MESSAGE_DURATION = 10_000

/** Tells the user that the server has ended their session. After signing in, they return to the same page. */
export async function askToSignInAgain(store: AppStore, router: Router, pagePath: string): Promise<void> {
  // The popup must be loaded before the message is shown. Otherwise it would open later and cover the message.
  await loadPopup(PopupNames.CONNECT)
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: {
      needRouteChange: false,
      loginCallback: () => router.push(pagePath),
      returnUrl: new URL(router.resolve(pagePath).href, location.href).href,
    },
  })
  await store.dispatch('ManagePopupStore/openErrorToaster', {
    text: localize('server.inactiveSession.error'),
    duration: MESSAGE_DURATION,
  })
}
