/*
 * Puts two checks in front of the callback of a menu entry and handles its errors. The first check
 * that applies ends the call, so a refused press neither runs `act` nor gets tracked.
 */
import { AppConstants } from '@/core/constants/AppConstants'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import { localize } from '@/i18n/LocalizationService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import type { ContextMenuItem } from '@/reader/selection/menu/createMenuItems'
import type { MenuControl } from '@/reader/selection/menu/MenuControl'
import type { MenuSelection } from '@/reader/selection/menu/MenuSelection'

const logger = getLogger('ContextMenu')

/** Runs the action of an entry, or says why it cannot run. A guest is asked to sign in before anything else. */
export async function pressControl(
  { isForUsers, disabledMessage, failureMessage, trackedAs }: MenuControl,
  { disableIcon }: ContextMenuItem,
  { store }: MenuSelection,
  act: () => unknown,
): Promise<void> {
  if (isForUsers && store.getters['UserStore/isGuestUser']) {
    await store.dispatch('ManagePopupStore/openPopup', { name: PopupNames.CONNECT, popupContext: {} })
    return
  }
  if (disableIcon) {
    // Without a message, the press ends silently.
    if (!disabledMessage) return
    const paraNum = AppConstants.MAX_SELECTION_PARAS_NUMBER
    const text = localize(disabledMessage, { paraNum })
    await store.dispatch('ManagePopupStore/openToaster', { text, toasterClose: false })
    return
  }
  if (trackedAs) GoogleAnalyticsUtils.trackEvent('book', 'contextMenu', trackedAs)
  try {
    // `await` is needed for the `catch` to see a rejected promise as well as a direct throw.
    await act()
  } catch (error) {
    logger.error(`An entry of the menu failed: ${error}`)
    // Without a `failureMessage`, the toaster gets no text from here. The error is logged but not
    // rethrown, so the caller cannot tell that `act` failed.
    const toaster = failureMessage ? { text: localize(failureMessage) } : {}
    await store.dispatch('ManagePopupStore/openErrorToaster', toaster)
  }
}
