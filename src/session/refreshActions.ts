import { AppConstants } from '@/core/constants/AppConstants'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import type { UserActionStore } from '@/session/UserState'

/** Actions of `UserStore` that keep the user up to date. */
export const refreshActions = {
  /**
   * Refreshes a signed-in user now and at regular intervals. A guest without a session on the server requests one
   * after each interval instead.
   */
  async startActualizeUser(store: UserActionStore): Promise<void> {
    const hasFakeSession = store.getters['UserStore/isLocalFakeSession']
    if (!hasFakeSession && !store.getters['UserStore/isLoggedIn']) return
    if (!hasFakeSession) await store.dispatch('UserStore/actualizeUser')
    // Not awaited. Otherwise, two simultaneous calls would both start a timer, and only one of them could be stopped.
    void store.dispatch('UserStore/stopActualizeUser')
    repeatEvery(
      AppConstants.UPDATE_USER_INTERVAL,
      () => void store.dispatch('UserStore/actualizeUser'),
      (timer) => store.commit('UserStore/setIntervalId', timer),
    )
  },
  async stopActualizeUser(store: UserActionStore): Promise<void> {
    if (store.state.intervalId) clearTimeout(store.state.intervalId)
    store.commit('UserStore/setIntervalId', null)
  },
  /** Loads the user again, or requests a session for a guest who has none on the server. */
  async actualizeUser(store: UserActionStore): Promise<void> {
    if (store.getters['UserStore/isLocalFakeSession']) await store.dispatch('UserStore/skipLogin')
    else await store.dispatch('UserStore/getUserProfile')
  },
}
