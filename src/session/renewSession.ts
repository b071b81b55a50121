import { hasUnsavedText } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'
import { LocalizationService, localize } from '@/i18n/LocalizationService'
import { storedSession } from '@/session/storedSession'

/** In ms. Long, because the user may be concentrating on a book. */
const MESSAGE_DURATION = 15_000

/** The renewals that are running, by the run id of the session that has ended. */
const renewals = new Map<string, Promise<boolean>>()
/** The ids of the users to whom the sessions of this page belong, by run id. */
const userIds = new Map<string, string | undefined>()
/** The run id of the last session whose end was shown to the user. */
let notifiedRunId: string | undefined

/** Must be called for each session. Without its user, a request of an ended session could not be repeated. */
export const rememberSession = (runId: string, userId?: string): unknown => userIds.set(runId, userId)

/** Whether the session `runId` was replaced by another one of the same user. The run id is "" without a session. */
const hasNewSession = ({ getters }: AppStore, runId: string): boolean =>
  ![runId, ''].includes(getters['UserStore/getRunId']) &&
  userIds.get(runId) === getters['UserStore/getUserId']

/**
 * Tells the user that the session has ended. Until they sign in again, what they write is saved only on this device.
 * The message appears once for each session, but not while there is unsaved text, which the reload would delete.
 */
async function showSessionEndedMessage({ getters, dispatch }: AppStore): Promise<void> {
  const runId = getters['UserStore/getRunId']
  if (runId === notifiedRunId || hasUnsavedText()) return
  notifiedRunId = runId
  await LocalizationService.loadAllEnglishMessages()
  await dispatch('ManagePopupStore/openErrorToaster', {
    text: localize('server.inactiveSession.error'),
    duration: MESSAGE_DURATION,
    clickLabel: localize('SignIn'),
    // After the reload, the application notices that the session has ended, and asks the user to sign in.
    clickHandler: () => location.reload(),
  })
}

async function tryToRenewSession(store: AppStore, runId: string): Promise<boolean> {
  const isSameSession = (): boolean => store.getters['UserStore/getRunId'] === runId
  try {
    const { data } = await store.dispatch('UserStore/validateUserSession')
    // If the session has not ended, the server has refused the request for another reason.
    if (!isSameSession() || data?.valid !== false) return hasNewSession(store, runId)
    if (store.getters['UserStore/isGuestUser']) {
      // A registration has deleted the stored id. Without it, the new session would belong to another guest.
      storedSession.setGuestId(store.getters['UserStore/getUserId'])
      await store.dispatch('UserStore/skipLogin')
    } else await showSessionEndedMessage(store)
    return hasNewSession(store, runId)
  } catch {
    return false
  }
}

/**
 * Called when the server has refused a request in the session `runId`. Returns whether the request can be repeated in
 * another session of the same user. Guests get a new session automatically; registered users have to sign in again.
 */
export async function renewSession(store: AppStore, runId: string): Promise<boolean> {
  const currentRunId = store.getters['UserStore/getRunId']
  // The request was sent before there was a session. If there is still none, a guest session was already requested.
  if (!runId) return currentRunId !== ''
  // The session has ended or was replaced while the server handled the request.
  if (runId !== currentRunId) return hasNewSession(store, runId)
  const renewal = renewals.get(runId) ?? tryToRenewSession(store, runId)
  renewals.set(runId, renewal)
  return renewal.finally(() => renewals.delete(runId))
}
