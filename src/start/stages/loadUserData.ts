import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { ALL_DOCUMENTS, runStoreHooks, type AppStore } from '@/core/store'
import { RestClient } from '@/data/RestClient'
import { endedSessions } from '@/session/endedSessions'
import { renewSession } from '@/session/renewSession'
import { UserService } from '@/session/UserService'
import { refreshAssessmentHistory } from '@/start/stages/refreshAssessmentHistory'

const logger = getLogger('AppService')

/** Loads the user's data and starts to refresh it regularly. If one step fails, the others still run. */
export async function loadUserData(store: AppStore): Promise<void> {
  const runStep = (name: string, step: () => Promise<unknown>): Promise<unknown> =>
    step().catch((error) => logger.error(`Get error on ${name} error:`, error))

  RestClient.setSessionRenewal((runId) => renewSession(store, runId))
  // If users have signed out without a connection, the server has to be told now.
  endedSessions.endWhenOnline()
  await runStep('init agent user', UserService.initAgentUser)
  // Everything after this sends requests. Those for the user's documents would load the agent before the first screen.
  await firstScreen.promise
  // When offline, no documents arrive from the server, so the store modules load those on the device.
  void runStoreHooks(store, 'onDocuments', ALL_DOCUMENTS)
  await runStep('get translatorLanguages', () => store.dispatch('WikiStore/initTranslatorLanguages'))
  if (store.getters['ContextStore/isOnline']) {
    await runStep('get new books', () => store.dispatch('LibraryStore/getNewBookIds'))
  }
  await Promise.all([
    runStep('refresh the library', () => store.dispatch('LibraryStore/startActualizeStores')),
    runStep('refresh the user', () => store.dispatch('UserStore/startActualizeUser')),
  ])
  await runStep('refresh the assessment history', () => refreshAssessmentHistory(store))
  store.commit('ContextStore/setServiceClientInit', true)
}
