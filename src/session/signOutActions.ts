import type { AppStore } from '@/core/store'
import { settleSets } from '@/data/savedSet'
import { LocalizationService } from '@/i18n/LocalizationService'
import { PwaService } from '@/platform/PwaService'
import { clearUserData } from '@/session/clearUserData'
import { sessionCookies } from '@/session/sessionCookies'
import { storedSession } from '@/session/storedSession'
import { UserService } from '@/session/UserService'

interface SignOut {
  /** For whoever follows this action: whether somebody was there. */
  haveUser?: boolean
  /** Drops what has not been sent, too: for an account that is gone. */
  discard?: boolean
}

const showError = (store: AppStore, key: string): Promise<void> =>
  store.dispatch('ManagePopupStore/openErrorToaster', { text: LocalizationService.localize(key) })

async function startGuestSession(store: AppStore): Promise<void> {
  try {
    await store.dispatch('UserStore/guestAutoLoginIfNeed')
  } catch (error) {
    void showError(store, 'App.Login.logoutDb.error')
    throw error
  }
}

async function endSession(store: AppStore, discard: boolean): Promise<void> {
  const { getters } = store
  const isOnline = getters['ContextStore/isOnline']
  const isDevice = getters['ContextStore/isDevice']
  // Afterwards nobody may write into this user's documents.
  if (!discard) await settleSets()
  await UserService.logout(isOnline, getters['UserStore/isGuestUser'], { discard })
  storedSession.clear()
  sessionCookies.remove()
  PwaService.removeCacheStorageByCacheName('couchdb-user')
  await store.dispatch('UserStore/fillUserStore', { user: {}, sessionId: '', runId: '' })
  if (!isOnline && !isDevice) return showError(store, 'App.Login.logoutNetwork.error')
  // First: whatever the guest stores must stay.
  await clearUserData(store)
  await startGuestSession(store)
}

/** The actions of `UserStore` that end a session. */
export const signOutActions = {
  async logout(store: AppStore, { discard = false }: SignOut = {}): Promise<void> {
    store.commit('UserStore/setLoggingOut', true)
    try {
      await endSession(store, discard)
    } finally {
      store.commit('UserStore/setLoggingOut', false)
    }
  },
}
