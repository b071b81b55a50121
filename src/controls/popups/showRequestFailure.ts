import { showOffline } from '@/controls/popups/showOffline'
import type { AppStore } from '@/core/store'

/** Nothing was refused: the request has not come through. */
export const showRequestFailure = (store: AppStore): Promise<void> =>
  store.getters['ContextStore/isOnline']
    ? store.dispatch('ManagePopupStore/openSystemExceptionToaster')
    : showOffline(store)
