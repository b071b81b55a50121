import { pagePopups } from '@/controls/popups/pagePopups'
import { hasUnsavedTextInPopup } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'

/** Closes the topmost popup when the user goes back, unless it contains unsaved text. */
export function closeTopPopup({ getters, dispatch }: AppStore): void {
  const top = getters['ManagePopupStore/getOpenedPopups'].at(-1)?.name
  if (hasUnsavedTextInPopup(top)) return
  // `pagePopups` does not know which popup contains unsaved text. While any popup does, its popups stay open.
  if (hasUnsavedTextInPopup() || !pagePopups.closeLast()) void dispatch('ManagePopupStore/closeLastPopup')
}
