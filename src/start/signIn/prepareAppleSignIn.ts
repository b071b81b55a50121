import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { randomCryptoString } from '@/core/utilities/identifiers'
import { appleSignIn } from '@/platform/appleSignIn'

const logger = getLogger('AppService')

/** Loads Apple's sign-in script. The phone application does not need it, because it has its own sign-in. */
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
