import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/store'

const popupsToKeep: PopupName[] = [
  // These open while the page changes: after deleting the account, confirming a task, and signing in.
  PopupNames.ACCOUNT_DELETED_SUCCESS_POPUP,
  PopupNames.CONFIRMATION_TASK_POPUP,
  PopupNames.USER_SEGMENTATION_POPUP,
  // The user can continue the support chat on other pages.
  PopupNames.SUPPORT_POPUP,
]

/** Closes all popups except those in `popupsToKeep`. */
export const closePopupsOnPageChange = ({ dispatch }: AppStore): Promise<void> =>
  dispatch('ManagePopupStore/closeAll', { except: popupsToKeep })
