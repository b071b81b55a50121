import { showOfflineToaster } from '@/controls/popups/showOfflineToaster'
import type { AppStore } from '@/core/store'

/** Shows an error after a request failed: "no connection", or a general message. Refusals have their own messages. */
export const showRequestFailure = (store: AppStore): Promise<void> =>
  store.getters['ContextStore/isOnline']
    ? store.dispatch('ManagePopupStore/openSystemExceptionToaster')
    : showOfflineToaster(store)
