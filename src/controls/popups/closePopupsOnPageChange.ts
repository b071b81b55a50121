import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/store'

const staying: PopupName[] = [
  // They open while the page changes: a deletion, a confirmation and a sign-in lead on.
  PopupNames.ACCOUNT_DELETED_SUCCESS_POPUP,
  PopupNames.CONFIRMATION_TASK_POPUP,
  PopupNames.USER_SEGMENTATION_POPUP,
  // One talk on many pages.
  PopupNames.SUPPORT_POPUP,
]

/** Every popup goes with its page, but for these few. */
export const closePopupsOnPageChange = ({ dispatch }: AppStore): Promise<void> =>
  dispatch('ManagePopupStore/closeAll', { except: staying })
