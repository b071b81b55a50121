import { LoginPopupStates } from '@/core/constants/account/LoginPopupStates'
import { Brands } from '@/core/constants/application/Brands'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { pauseNarration } from '@/core/pauseNarration'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { AppStore } from '@/core/store'

const DELAY = 40_000
const PAUSE = 2_592_000_000
const LAST_INVITATION = 'AutoOpenRegistrationPopupDate'

async function invite(store: AppStore): Promise<void> {
  const lastTime = LocalStorageJson.get<number>(LAST_INVITATION)
  const isDue = !lastTime || Date.now() - lastTime >= PAUSE
  if (!isDue || !store.getters['UserStore/isGuestUser']) return
  await pauseNarration(store)
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CONNECT,
    popupContext: { initState: LoginPopupStates.REGISTRATION },
  })
  LocalStorageJson.set(LAST_INVITATION, Date.now())
}

/** Guests of the second edition are asked to register, at most once in thirty days. */
export function inviteToRegister(store: AppStore): void {
  if (store.getters['ContextStore/brand'] === Brands.VORLA) setTimeout(() => void invite(store), DELAY)
}
