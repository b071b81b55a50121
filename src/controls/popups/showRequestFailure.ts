import { showOfflineToaster } from '@/controls/popups/showOfflineToaster'
import type { AppStore } from '@/core/store'

/**
 * Shows an error after a request has failed: "no connection", or a general message. If the server has refused the
 * request, a message with the reason is better.
 */
export const showRequestFailure = (store: AppStore): Promise<void> =>
  store.getters['ContextStore/isOnline']
    ? store.dispatch('ManagePopupStore/openSystemExceptionToaster')
    : showOfflineToaster(store)
