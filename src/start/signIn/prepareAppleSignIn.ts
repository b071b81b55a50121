import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { randomCryptoString } from '@/core/utilities/identifiers'
import { appleSignIn } from '@/platform/appleSignIn'

const logger = getLogger('AppService')

/** The phone has a sign-in of its own; without a client id there is none. */
export async function prepareAppleSignIn(store: AppStore): Promise<void> {
  const clientId = store.getters['ContextStore/getAppleWebClientId']
  if (!clientId || store.getters['ContextStore/isDevice']) return
  const state = randomCryptoString(30)
  store.commit('UserStore/setAppleSignInState', state)
  try {
    await appleSignIn.load()
    const redirectURI = store.getters['ContextStore/getClientReaderUrl']
    appleSignIn.initialise({ clientId, scope: 'name email', redirectURI, state, usePopup: true })
  } catch (error) {
    logger.error(error)
  }
}
