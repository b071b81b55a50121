import { hasUnsavedText } from '@/controls/popups/unsavedText'
import type { AppStore } from '@/core/store'
import { LocalizationService } from '@/i18n/LocalizationService'

/** In ms, for who is deep in a book. */
const READING_TIME = 15_000

let toldRunId: string | undefined

/** Whoever reads on must know that what he writes stays on this device. Once for each session. */
export async function tellOfEndedSession({ getters, dispatch }: AppStore): Promise<void> {
  const runId = getters['UserStore/getRunId']
  if (runId === toldRunId || hasUnsavedText()) return
  const { data } = await dispatch('UserStore/validateUserSession')
  if (data?.valid !== false || runId !== getters['UserStore/getRunId']) return
  toldRunId = runId
  await LocalizationService.complete()
  await dispatch('ManagePopupStore/openErrorToaster', {
    text: LocalizationService.localize('server.inactiveSession.error'),
    duration: READING_TIME,
    clickLabel: LocalizationService.localize('SignIn'),
    // The start finds the session ended, asks him to sign in and leads him back to this page.
    clickHandler: () => location.reload(),
  })
}
