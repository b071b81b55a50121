import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const logger = getLogger('AppService')

/**
 * Asks the server whether the session is still valid, and signs the user out if it is not. A response without the field
 * `valid` does not count, because it can be the sign-in page of a public network.
 */
export async function signOutIfSessionEnded(store: AppStore): Promise<void> {
  const isOnline = OnlineStatusMonitor.checkIsOnline()
  const hasUserId = Boolean(store.getters['UserStore/getUserId'])
  const showError = (text: string): void => void store.dispatch('ManagePopupStore/openErrorToaster', { text })
  if (!isOnline) {
    if (!hasUserId) showError(localize('App.Login.logoutNetwork.error'))
    return
  }
  // This session exists only on the device, because the server was unreachable.
  if (store.getters['UserStore/isLocalFakeSession']) return
  const runId = store.getters['UserStore/getRunId']
  try {
    const { data } = await store.dispatch('UserStore/validateUserSession')
    // The user may have signed in while the server checked the old session.
    const hasNewSession = runId !== store.getters['UserStore/getRunId']
    if (data?.valid === true || hasNewSession) return
    if (data?.valid !== false) throw new Error('Unexpected response: no session status')
    // With `haveUser: false`, a guest stays on their page.
    await store.dispatch('UserStore/logout', { haveUser: store.getters['UserStore/isLoggedIn'] })
  } catch (error) {
    logger.error('Got error on session validation:', error)
    showError('Server unavailable')
  }
}
