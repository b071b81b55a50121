import { watch } from 'vue'
import { registerConfirmHandlers } from '@/controls/popups/confirmTasks'
import { hasUnsavedText } from '@/controls/popups/unsavedText'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/store'

declare module '@/controls/popups/confirmTasks' {
  interface ConfirmTasks {
    leavePage: undefined
  }
}

/**
 * True from the user's confirmation until the next page opens. Several parts of the application check whether the page
 * may close, but the user is asked only once.
 */
let isAllowed = false

/** Makes `mayLeavePage` skip its question. For callers that have already asked the user in another way. */
export function allowLeaving(): void {
  isAllowed = true
}

registerConfirmHandlers({ leavePage: async () => allowLeaving() })

/** Call this when the next page has opened or could not be opened. */
export function resetLeavePermission(): void {
  isAllowed = false
}

export const isLeavingAllowed = (): boolean => isAllowed

export const shouldAskBeforeLeaving = (): boolean => !isAllowed && hasUnsavedText()

/**
 * Asks for the user's confirmation if unsaved text would be lost. Returns false if they want to stay, or if the
 * confirmation popup is already open.
 */
export async function mayLeavePage({ getters, dispatch }: AppStore): Promise<boolean> {
  if (!shouldAskBeforeLeaving()) return true
  const name = PopupNames.CONFIRM_POPUP
  const isQuestionOpen = (): boolean => getters['ManagePopupStore/isPopupOpened'](name)
  if (isQuestionOpen()) return false
  await dispatch('ManagePopupStore/openPopup', {
    name,
    popupContext: { type: 'leavePage', data: undefined },
  })
  await new Promise<void>((resolve) => {
    watch(isQuestionOpen, () => resolve(), { once: true })
  })
  return isAllowed
}
