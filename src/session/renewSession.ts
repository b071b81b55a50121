import { hasUnsavedText } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'
import { LocalizationService, localize } from '@/i18n/LocalizationService'

/** In ms, for who is deep in a book. */
const READING_TIME = 15_000

let renewal: Promise<boolean> | undefined
let toldRunId: string | undefined

/** Whoever reads on must know that what he writes stays on this device. Once for each session. */
async function tellReader({ getters, dispatch }: AppStore): Promise<void> {
  const runId = getters['UserStore/getRunId']
  if (runId === toldRunId || hasUnsavedText()) return
  toldRunId = runId
  await LocalizationService.loadFullEnglish()
  await dispatch('ManagePopupStore/openErrorToaster', {
    text: localize('server.inactiveSession.error'),
    duration: READING_TIME,
    clickLabel: localize('SignIn'),
    // The start finds the session ended, asks him to sign in and leads him back to this page.
    clickHandler: () => location.reload(),
  })
}

async function renew(store: AppStore, runId: string): Promise<boolean> {
  const isRenewed = (): boolean => ![runId, ''].includes(store.getters['UserStore/getRunId'])
  try {
    const { data } = await store.dispatch('UserStore/validateUserSession')
    if (data?.valid !== false || isRenewed()) return isRenewed()
    if (store.getters['UserStore/isGuestUser']) await store.dispatch('UserStore/skipLogin')
    else await tellReader(store)
    return isRenewed()
  } catch {
    return false
  }
}

/**
 * For a request that was refused in the session `runId`: whether there is another one by now. A guest whom the server
 * has forgotten gets one unseen, a reader has to sign in again.
 */
export async function renewSession(store: AppStore, runId: string): Promise<boolean> {
  if (runId !== store.getters['UserStore/getRunId']) return true
  // A guest who has got none yet is already waiting for one.
  if (!runId) return false
  renewal ??= renew(store, runId).finally(() => (renewal = undefined))
  return renewal
}
