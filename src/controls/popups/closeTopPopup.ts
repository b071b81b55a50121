import { pagePopups } from '@/controls/popups/pagePopups'
import { hasUnsavedTextInPopup } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'

/** Going back closes what lies on top, but takes no text away that is being written. */
export function closeTopPopup({ getters, dispatch }: AppStore): void {
  const top = getters['ManagePopupStore/getOpenedPopups'].at(-1)?.name
  if (hasUnsavedTextInPopup(top)) return
  if (hasUnsavedTextInPopup() || !pagePopups.closeLast()) void dispatch('ManagePopupStore/closeLastPopup')
}
