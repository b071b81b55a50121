import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { runStoreHooks, type AppStore } from '@/core/store'
import { RestClient } from '@/data/RestClient'
import { endedSessions } from '@/session/endedSessions'
import { renewSession } from '@/session/renewSession'
import { UserService } from '@/session/UserService'
import { refreshAssessmentHistory } from '@/start/stages/refreshAssessmentHistory'

const logger = getLogger('AppService')

/** Loads what belongs to the user and starts the refreshes; one that fails keeps no other from starting. */
export async function loadUserData(store: AppStore): Promise<void> {
  const attempt = (name: string, step: () => Promise<unknown>): Promise<unknown> =>
    step().catch((error) => logger.error(`Get error on ${name} error:`, error))

  RestClient.setSessionRenewal((runId) => renewSession(store, runId))
  endedSessions.endWhenOnline()
  await attempt('init agent user', UserService.initAgentUser)
  // All that follows asks somebody: whoever asks for the user's documents has the offline agent loaded at once.
  await firstScreen.promise
  // Without a network nothing arrives that would bring the user's documents into the stores.
  void runStoreHooks(store, 'onDocuments', { documents: [], isInitial: true })
  await attempt('get translatorLanguages', () => store.dispatch('WikiStore/initTranslatorLanguages'))
  if (store.getters['ContextStore/isOnline']) {
    await attempt('get new books', () => store.dispatch('LibraryStore/getNewBookIds'))
  }
  await Promise.all([
    attempt('refresh the library', () => store.dispatch('LibraryStore/startActualizeStores')),
    attempt('refresh the user', () => store.dispatch('UserStore/startActualizeUser')),
  ])
  await attempt('refresh the assessment history', () => refreshAssessmentHistory(store))
  store.commit('ContextStore/setServiceClientInit', true)
}
