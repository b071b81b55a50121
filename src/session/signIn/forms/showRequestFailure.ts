import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

/** Nothing was refused: the request has not come through. */
export async function showRequestFailure({ getters, dispatch }: AppStore): Promise<void> {
  if (getters['ContextStore/isOnline']) return dispatch('ManagePopupStore/openSystemExceptionToaster')
  const text = localize('Toaster.noInternetConnection.error.text')
  await dispatch('ManagePopupStore/openErrorToaster', { text, toasterIcon: 'ico-no-wifi' })
}
