import { pagePopups } from '@/controls/popups/pagePopups'
import { hasUnsavedTextInPopup } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'

/** Closes the topmost popup when the user goes back, unless it contains unsaved text. */
export function closeTopPopup({ getters, dispatch }: AppStore): void {
  const top = getters['ManagePopupStore/getOpenedPopups'].at(-1)?.name
  if (hasUnsavedTextInPopup(top)) return
  // A popup of the page could contain the unsaved text, so close the topmost popup of the store instead.
  if (hasUnsavedTextInPopup() || !pagePopups.closeLast()) void dispatch('ManagePopupStore/closeLastPopup')
}
