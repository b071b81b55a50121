import type { Router } from 'vue-router'
import { loadPopup } from '@/controls/popups/popupRegistry'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

/** In ms: he may have looked elsewhere while the page came. */
const READING_TIME = 10_000

/** For whom the server has signed out: says so, and leads back to the page that he was on. */
export async function askToSignInAgain(store: AppStore, router: Router, page: string): Promise<void> {
  // A message that is there before the popup lies below it.
  await loadPopup(PopupNames.CONNECT)
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: {
      needRouteChange: false,
      loginCallback: () => router.push(page),
      returnUrl: new URL(router.resolve(page).href, location.href).href,
    },
  })
  await store.dispatch('ManagePopupStore/openErrorToaster', {
    text: localize('server.inactiveSession.error'),
    duration: READING_TIME,
  })
}
