import { AppConstants } from '@/core/constants/AppConstants'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import { localize } from '@/i18n/LocalizationService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import type { ContextMenuItem } from '@/reader/selection/menu/createMenuItems'
import type { MenuControl } from '@/reader/selection/menu/MenuControl'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

const logger = getLogger('ContextMenu')

/** Runs the action of an entry, or says why it cannot run. A guest is asked to sign in before anything else. */
export async function runMenuAction(
  { requiresSignIn, disabledMessage, failureMessage, analyticsLabel }: MenuControl,
  { disableIcon }: ContextMenuItem,
  { store }: MenuActionContext,
  act: () => unknown,
): Promise<void> {
  if (requiresSignIn && store.getters['UserStore/isGuestUser']) {
    await store.dispatch('ManagePopupStore/openPopup', { name: PopupNames.CONNECT, popupContext: {} })
    return
  }
  if (disableIcon) {
    if (!disabledMessage) return
    const paraNum = AppConstants.MAX_SELECTION_PARAS_NUMBER
    const text = localize(disabledMessage, { paraNum })
    await store.dispatch('ManagePopupStore/openToaster', { text, toasterClose: false })
    return
  }
  if (analyticsLabel) GoogleAnalyticsUtils.trackEvent('book', 'contextMenu', analyticsLabel)
  try {
    await act()
  } catch (error) {
    logger.error(`An entry of the menu failed: ${error}`)
    const toaster = failureMessage ? { text: localize(failureMessage) } : {}
    await store.dispatch('ManagePopupStore/openErrorToaster', toaster)
  }
}
