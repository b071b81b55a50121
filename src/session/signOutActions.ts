import type { AppStore } from '@/core/store'
import { drafts } from '@/data/drafts'
import { flushSavedSets } from '@/data/savedSet'
import { localize } from '@/i18n/LocalizationService'
import { PwaService } from '@/platform/PwaService'
import { clearUserData, clearUserStorage } from '@/session/clearUserData'
import { sessionCookies } from '@/session/sessionCookies'
import { storedSession } from '@/session/storedSession'
import { UserService } from '@/session/UserService'

interface SignOutOptions {
  /** Not used here, but by subscribers of this action: whether a user was signed in. */
  haveUser?: boolean
  /** Also deletes changes that the server has not received yet. For a deleted account. */
  discard?: boolean
}

async function startGuestSession(store: AppStore): Promise<void> {
  try {
    await store.dispatch('UserStore/guestAutoLoginIfNeed')
    // Until the server creates a session, new documents belong to the guest, not to the previous user.
    if (store.getters['UserStore/isLocalFakeSession']) await UserService.setAgentUser({ id: '' })
  } catch (error) {
    const text = localize('App.Login.logoutDb.error')
    void store.dispatch('ManagePopupStore/openErrorToaster', { text })
    throw error
  }
}

async function endSession(store: AppStore, discard: boolean): Promise<void> {
  const { getters } = store
  if (!discard) {
    // Saves the last changes now, because nothing can be saved in this user's documents after the sign-out.
    await flushSavedSets()
    await drafts.saveForUser(getters['UserStore/getUser'])
  }
  const beforeTabsReload = (): void => clearUserStorage(store)
  await UserService.logout(getters['ContextStore/isOnline'], getters['UserStore/isGuestUser'], {
    discard,
    beforeTabsReload,
  })
  storedSession.resetValues()
  sessionCookies.remove()
  PwaService.removeCacheStorageByCacheName('couchdb-user')
  await store.dispatch('UserStore/fillUserStore', { user: {}, sessionId: '', runId: '' })
  // Must end before the guest session starts. Otherwise it would also delete the guest's data.
  await clearUserData(store)
  await startGuestSession(store)
}

/** Actions of `UserStore` that end a session. */
export const signOutActions = {
  async logout(store: AppStore, { discard = false }: SignOutOptions = {}): Promise<void> {
    store.commit('UserStore/setLoggingOut', true)
    try {
      await endSession(store, discard)
    } finally {
      store.commit('UserStore/setLoggingOut', false)
    }
  },
}
