import { pagePopups } from '@/controls/popups/pagePopups'
import { hasUnsavedTextInPopup } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'

/** Closes the topmost popup when the user goes back, unless it contains unsaved text. */
export function closeTopPopup({ getters, dispatch }: AppStore): void {
  const top = getters['ManagePopupStore/getOpenedPopups'].at(-1)?.name
  if (hasUnsavedTextInPopup(top)) return
  // The unsaved text can be in one of the popups in `pagePopups`, so they all stay open while there is any.
  if (hasUnsavedTextInPopup() || !pagePopups.closeLast()) void dispatch('ManagePopupStore/closeLastPopup')
}
