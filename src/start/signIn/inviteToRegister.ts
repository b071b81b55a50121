import { LoginPopupStates } from '@/core/constants/account/LoginPopupStates'
import { Brands } from '@/core/constants/application/Brands'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { pauseNarration } from '@/core/pauseNarration'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { AppStore } from '@/core/store'

const DELAY_MS = 40_000
const MIN_INTERVAL_MS = 30 * 24 * 60 * 60 * 1000
const LAST_TIME_KEY = 'AutoOpenRegistrationPopupDate'

async function openRegistrationIfDue(store: AppStore): Promise<void> {
  const lastTime = LocalStorageJson.get<number>(LAST_TIME_KEY)
  const isDue = !lastTime || Date.now() - lastTime >= MIN_INTERVAL_MS
  if (!isDue || !store.getters['UserStore/isGuestUser']) return
  await pauseNarration(store)
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: { initState: LoginPopupStates.REGISTRATION },
  })
  LocalStorageJson.set(LAST_TIME_KEY, Date.now())
}

/** In the Vorla edition, asks guests to register after 40 seconds, but only once in 30 days. */
export function inviteToRegister(store: AppStore): void {
  if (store.getters['ContextStore/brand'] === Brands.VORLA)
    setTimeout(() => void openRegistrationIfDue(store), DELAY_MS)
}
