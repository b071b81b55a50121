import type { AppStore } from '@/core/store'
import { drafts } from '@/data/drafts'
import { flushSavedSets } from '@/data/savedSet'
import { localize } from '@/i18n/LocalizationService'
import { PwaService } from '@/platform/PwaService'
import { clearUserData, clearUserStorage } from '@/session/clearUserData'
import { sessionCookies } from '@/session/sessionCookies'
import { storedSession } from '@/session/storedSession'
import { UserService } from '@/session/UserService'

interface SignOut {
  /** For whoever follows this action: whether somebody was there. */
  haveUser?: boolean
  /** Drops what has not been sent, too: for an account that is gone. */
  discard?: boolean
}

async function startGuestSession(store: AppStore): Promise<void> {
  try {
    await store.dispatch('UserStore/guestAutoLoginIfNeed')
    // What he writes until he has a session is his own, and no longer that of the user before.
    if (store.getters['UserStore/isLocalFakeSession']) await UserService.setAgentUser({ id: '' })
  } catch (error) {
    const text = localize('App.Login.logoutDb.error')
    void store.dispatch('ManagePopupStore/openErrorToaster', { text })
    throw error
  }
}

async function endSession(store: AppStore, discard: boolean): Promise<void> {
  const { getters } = store
  // Afterwards nobody may write into this user's documents.
  if (!discard) {
    await flushSavedSets()
    await drafts.saveForUser(getters['UserStore/getUser'])
  }
  const beforeTabs = (): void => clearUserStorage(store)
  await UserService.logout(getters['ContextStore/isOnline'], getters['UserStore/isGuestUser'], {
    discard,
    beforeTabs,
  })
  storedSession.clearAll()
  sessionCookies.remove()
  PwaService.removeCacheStorageByCacheName('couchdb-user')
  await store.dispatch('UserStore/fillUserStore', { user: {}, sessionId: '', runId: '' })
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
