import { hasUnsavedText } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'
import { LocalizationService, localize } from '@/i18n/LocalizationService'

/** In ms. Long, because the user may be concentrating on a book. */
const MESSAGE_DURATION = 15_000

let renewal: Promise<boolean> | undefined
/** The run id of the last session whose end was shown to the user. */
let notifiedRunId: string | undefined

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
  /** Whether the store has another session now. The run id is "" while there is none. */
  const isRenewed = (): boolean => ![runId, ''].includes(store.getters['UserStore/getRunId'])
  try {
    const { data } = await store.dispatch('UserStore/validateUserSession')
    if (isRenewed()) return true
    // The session has not ended, so the server has refused the request for another reason.
    if (data?.valid !== false) return false
    if (store.getters['UserStore/isGuestUser']) await store.dispatch('UserStore/skipLogin')
    else await showSessionEndedMessage(store)
    return isRenewed()
  } catch {
    return false
  }
}

/**
 * Called when the server has refused a request in the session `runId`. Returns whether the request can be repeated in
 * another session. Guests get a new session automatically; registered users have to sign in again.
 */
export async function renewSession(store: AppStore, runId: string): Promise<boolean> {
  // The session has ended or was replaced while the server handled the request.
  if (runId !== store.getters['UserStore/getRunId']) return true
  // A guest without a session has already requested one.
  if (!runId) return false
  renewal ??= tryToRenewSession(store, runId).finally(() => (renewal = undefined))
  return renewal
}
