import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { drafts } from '@/data/drafts'
import { flushSavedSets } from '@/data/savedSet'
import { localize } from '@/i18n/LocalizationService'
import { PwaService } from '@/platform/PwaService'
import { clearSettingsAndStorage, clearUserData } from '@/session/clearUserData'
import { whenProfileSaved } from '@/session/profileActions'
import { sessionCookies } from '@/session/sessionCookies'
import { storedSession } from '@/session/storedSession'
import { UserService } from '@/session/UserService'

interface SignOutOptions {
  /** Not used here, but by subscribers of this action: whether a user was signed in. */
  haveUser?: boolean
  /** Also deletes changes that the server has not received yet. For a deleted account. */
  discard?: boolean
}

/** In ms. */
const PROFILE_TIMEOUT = 5000

/** Saves the last changes, because nothing can be saved in this user's documents after the sign-out. */
async function saveLastChanges({ getters }: AppStore): Promise<void> {
  // A server that does not respond must not prevent the sign-out.
  const profileSaved = Promise.race([whenProfileSaved(), PromiseUtils.wait(PROFILE_TIMEOUT)])
  await Promise.all([flushSavedSets(), profileSaved])
  await drafts.saveForUser(getters['UserStore/getUser'])
}

/** Deletes what is left of the session in memory, in cookies, in the browser's cache and in `UserStore`. */
async function removeSession(store: AppStore): Promise<void> {
  // Since `UserService.logout` has deleted the session, a late response can have stored the user's profile again.
  storedSession.resetValues()
  sessionCookies.remove()
  PwaService.removeCacheStorageByCacheName('couchdb-user')
  await store.dispatch('UserStore/fillUserStore', { user: {}, sessionId: '', runId: '' })
}

async function startGuestSession(store: AppStore): Promise<void> {
  try {
    await store.dispatch('UserStore/guestAutoLoginIfNeed')
    // Until the server creates a session, new documents belong to the guest, not to the previous user. The agent is the
    // part of the application that manages the documents on the device.
    if (store.getters['UserStore/isLocalFakeSession']) await UserService.setAgentUser({ id: '' })
  } catch (error) {
    const text = localize('App.Login.logoutDb.error')
    void store.dispatch('ManagePopupStore/openErrorToaster', { text })
    throw error
  }
}

async function endSession(store: AppStore, discard: boolean): Promise<void> {
  const { getters } = store
  if (!discard) await saveLastChanges(store)
  // While online, the user stays signed in if the server refuses to end the session.
  const isStrict = getters['ContextStore/isOnline']
  await UserService.logout(isStrict, getters['UserStore/isGuestUser'], {
    discard,
    // Otherwise, the other tabs would load this user's settings again.
    beforeTabsReload: () => clearSettingsAndStorage(store),
  })
  await removeSession(store)
  // Must end before the guest session starts. Otherwise it would also delete the guest's data.
  await clearUserData(store)
  await startGuestSession(store)
}

/** Undefined while no sign-out is running. `runId` is that of the session that it ends. */
let runningSignOut: { runId: string; finished: Promise<void> } | undefined

/** Actions of `UserStore` that end a session. */
export const signOutActions = {
  /**
   * A second call for the same session only waits for the first. Otherwise, a double click would also end the guest
   * session that follows, and could delete the guest's documents.
   */
  logout(store: AppStore, { discard = false }: SignOutOptions = {}): Promise<void> {
    const { getters } = store
    const runId = getters['UserStore/getRunId']
    // If the server is slow to create the guest session, the user can sign in before, and then sign out again.
    const hasSignedIn = getters['UserStore/isLoggedIn'] && runId !== runningSignOut?.runId
    if (runningSignOut && !hasSignedIn) return runningSignOut.finished
    store.commit('UserStore/setLoggingOut', true)
    const finished = endSession(store, discard).finally(() => {
      if (runningSignOut?.finished !== finished) return
      runningSignOut = undefined
      store.commit('UserStore/setLoggingOut', false)
    })
    runningSignOut = { runId, finished }
    return finished
  },
}
