import { showOfflineToaster } from '@/controls/popups/showOfflineToaster'
import type { AppStore } from '@/core/store'

/** Nothing was refused: the request has not come through. */
export const showRequestFailure = (store: AppStore): Promise<void> =>
  store.getters['ContextStore/isOnline']
    ? store.dispatch('ManagePopupStore/openSystemExceptionToaster')
    : showOfflineToaster(store)
