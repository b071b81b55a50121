/*
 * Decides what happens after a click on a menu entry. The checks run in a fixed order, and the
 * first that applies ends the call: sign-in, then the greyed-out state, then the action itself.
 * Only a click that passes both checks is tracked, and this happens before the action, so failed
 * actions count too.
 */
import { AppConstants } from '@/core/constants/AppConstants'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import { localize } from '@/i18n/LocalizationService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import type { ContextMenuItem } from '@/reader/selection/menu/createMenuItems'
import type { MenuControl } from '@/reader/selection/menu/MenuControl'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

const logger = getLogger('ContextMenu')

/**
 * Runs the action of a menu entry, or shows why it is not possible. Guests are asked to sign in if that is required.
 */
export async function runMenuAction(
  { requiresSignIn, disabledMessage, failureMessage, analyticsLabel }: MenuControl,
  { disableIcon }: ContextMenuItem,
  { store }: MenuActionContext,
  action: () => unknown,
): Promise<void> {
  if (requiresSignIn && store.getters['UserStore/isGuestUser']) {
    await store.dispatch('ManagePopupStore/openPopup', { name: PopupNames.CONNECT, popupContext: {} })
    return
  }
  if (disableIcon) {
    // An entry without a message, such as the search, does nothing here.
    if (!disabledMessage) return
    // The limit is passed along with each message, whether or not its text uses it.
    const paraNum = AppConstants.MAX_SELECTION_PARAS_NUMBER
    const text = localize(disabledMessage, { paraNum })
    await store.dispatch('ManagePopupStore/openToaster', { text, toasterClose: false })
    return
  }
  if (analyticsLabel) GoogleAnalyticsUtils.trackEvent('book', 'contextMenu', analyticsLabel)
  try {
    // The callback may be synchronous or return a promise; `await` brings failures of both kinds
    // to the `catch`.
    await action()
  } catch (error) {
    logger.error(`Error in an action of the selection menu: ${error}`)
    const toaster = failureMessage ? { text: localize(failureMessage) } : {}
    await store.dispatch('ManagePopupStore/openErrorToaster', toaster)
  }
}
