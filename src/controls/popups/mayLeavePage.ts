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

/** From the answer until the next page is there: one way out may be asked about at several places. */
let isLeaving = false

/** For whoever has been asked already, in other words. */
export const allowLeaving = (): void => void (isLeaving = true)

registerConfirmHandlers({ leavePage: async () => allowLeaving() })

export const resetLeavingAllowed = (): void => void (isLeaving = false)

/** Whoever has is on his way to the next page. */
export const isLeavingAllowed = (): boolean => isLeaving

export const shouldAskBeforeLeaving = (): boolean => !isLeaving && hasUnsavedText()

/** Asks whoever would lose by it. While another question is open, nobody leaves. */
export async function mayLeavePage({ getters, dispatch }: AppStore): Promise<boolean> {
  if (!shouldAskBeforeLeaving()) return true
  const name = PopupNames.CONFIRM_POPUP
  const isAsking = (): boolean => getters['ManagePopupStore/isPopupOpened'](name)
  if (isAsking()) return false
  await dispatch('ManagePopupStore/openPopup', {
    name,
    popupContext: { type: 'leavePage', data: undefined },
  })
  await new Promise<void>((resolve) => {
    watch(isAsking, () => resolve(), { once: true })
  })
  return isLeaving
}
