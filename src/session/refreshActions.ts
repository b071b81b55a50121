import { AppConstants } from '@/core/constants/AppConstants'
import { repeatEvery } from '@/core/utilities/repeatEvery'
import type { UserActionStore } from '@/session/UserState'

/** The actions of `UserStore` that keep its user up to date. */
export const refreshActions = {
  /** For a signed-in user, and for a guest who still lacks a session: that one waits for the next try. */
  async startActualizeUser(store: UserActionStore): Promise<void> {
    const isFake = store.getters['UserStore/isLocalFakeSession']
    if (!isFake && !store.getters['UserStore/isLoggedIn']) return
    if (!isFake) await store.dispatch('UserStore/actualizeUser')
    // Not awaited: of two that begin together each would leave its own timer.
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
  async actualizeUser(store: UserActionStore): Promise<void> {
    if (store.getters['UserStore/isLocalFakeSession']) await store.dispatch('UserStore/skipLogin')
    else await store.dispatch('UserStore/getUserProfile')
  },
}
