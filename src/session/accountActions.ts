import { LoginPopupStates } from '@/core/constants/account/LoginPopupStates'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { requestOrThrow } from '@/data/requestOrThrow'
import type { HttpResponse } from '@/data/fetchResponse'
import { AccountDeletionTimes } from '@/session/AccountDeletionTimes'
import type { ContactMessage } from '@/session/contact/ContactMessage'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'
import { UserSegmentationDataService } from '@/session/UserSegmentationDataService'
import { UserService } from '@/session/UserService'
import type { UserActionStore } from '@/session/UserState'

const logger = getLogger('UserStore')

/** Actions of `UserStore`: deleting the account, contacting us, and what users say about themselves. */
export const accountActions = {
  async deleteUserAccount(store: UserActionStore, delay: string): Promise<void> {
    const response = await requestForCurrentUser(store, () => UserService.deleteAccount(delay))
    // There is no response if the user has changed in the meantime. The new user must not be signed out.
    if (!response || delay !== AccountDeletionTimes.DELETE_NOW) return
    // Not awaited: the account is deleted, even if the sign-out fails.
    store
      .dispatch('UserStore/logout', { discard: true })
      .catch((error) => logger.error(`The sign-out of a deleted account failed: ${error}`))
  },
  cancelDeleteAccount: (_store: UserActionStore): Promise<HttpResponse> => UserService.cancelDeleteAccount(),

  sendContactUsMessage: (store: UserActionStore, message: ContactMessage): Promise<HttpResponse> =>
    requestOrThrow('post', 'Contact', 'sendMessage', {
      ...message,
      params: store.getters['ContextStore/aboutContext'],
    }),

  /** Asks a guest to register before they use a feature for registered users. */
  async openLimitedAccessPopup(store: UserActionStore): Promise<void> {
    const { getters } = store
    if (!getters['UserStore/isGuestUser'] || !getters['ContextStore/isLimitedGuestAccess']) return
    await store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.CONNECT,
      popupContext: { initState: LoginPopupStates.REGISTRATION },
    })
  },

  /** Returns false if the answers were not loaded, but another attempt can succeed. */
  async fetchUserSegmentationData(store: UserActionStore): Promise<boolean> {
    if (!store.getters['ContextStore/isOnline']) return false
    try {
      const response = await requestForCurrentUser(store, UserSegmentationDataService.getUserSegmentationData)
      if (response) store.commit('UserStore/setUserSegmentationData', response.data)
      return response !== undefined
    } catch (error) {
      logger.error(`Get error on fetching user segmentation data: ${error}`)
      // The callers do without the answers, or load them again.
      if (isNetworkError(error)) return false
      // For example, the server does not support the request. Each further attempt would show this message again.
      await store.dispatch('ManagePopupStore/openSystemExceptionToaster')
      return true
    }
  },
  async setUserSegmentationFormValid(store: UserActionStore, isValid: boolean): Promise<void> {
    store.commit('UserStore/setUserSegmentationFormValid', isValid)
  },
}
