import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

export const showOfflineToaster = ({ dispatch }: AppStore): Promise<void> =>
  dispatch('ManagePopupStore/openErrorToaster', {
    text: localize('Toaster.noInternetConnection.error.text'),
    toasterIcon: 'ico-no-wifi',
  })
