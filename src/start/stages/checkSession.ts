import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const logger = getLogger('AppService')

/** A session that the server has ended gives way to a new one; an answer of somebody else on the way ends none. */
export async function checkSession(store: AppStore): Promise<void> {
  const isOnline = OnlineStatusMonitor.checkIsOnline()
  const haveUser = Boolean(store.getters['UserStore/getUserId'])
  const showError = (text: string): void => void store.dispatch('ManagePopupStore/openErrorToaster', { text })
  if (!isOnline) {
    if (!haveUser) showError(localize('App.Login.logoutNetwork.error'))
    return
  }
  // The server cannot know the one that stands in for a session.
  if (store.getters['UserStore/isLocalFakeSession']) return
  const runId = store.getters['UserStore/getRunId']
  try {
    const { data } = await store.dispatch('UserStore/validateUserSession')
    const isReplaced = runId !== store.getters['UserStore/getRunId']
    if (data?.valid === true || isReplaced) return
    if (data?.valid !== false) throw new Error('The answer does not speak of a session')
    // A guest whom the server has forgotten still gets the page that he has asked for.
    await store.dispatch('UserStore/logout', { haveUser: store.getters['UserStore/isLoggedIn'] })
  } catch (error) {
    logger.error('Got error on session validation:', error)
    showError('Server unavailable')
  }
}
