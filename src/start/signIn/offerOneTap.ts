import type { RouteLocationNormalized, Router } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import { googleOneTap } from '@/platform/googleOneTap'

const logger = getLogger('AppService')

async function signIn(store: AppStore, identityToken: string): Promise<void> {
  const loginInfo = { state: 'googleOneTap', identityToken, isWeb: true }
  try {
    const authResult = await store.dispatch('UserStore/performOauthLogin', { loginInfo })
    await store.dispatch('LoginStore/handleAuthResult', authResult)
  } catch (error) {
    const { isChrome, isDevice, userAgentParams } = ClientNodeContext
    const isOnline = store.getters['ContextStore/isOnline']
    logger.error(
      `Could not sign in with OneTap with parameters isOnline: ${isOnline}, isChrome: ${isChrome},
      isDevice: ${isDevice}, userAgentParams: ${JSON.stringify(userAgentParams)} error:`,
      error,
    )
  }
}

const isOneTapSupported = (store: AppStore): boolean =>
  store.getters['ContextStore/isChrome'] &&
  !store.getters['ContextStore/isDevice'] &&
  !store.getters['ContextStore/isElectron'] &&
  !store.getters['ContextStore/isIosBrowser']

/** Returns false for users who are signed in, or whom the current link will sign in. */
const shouldOfferOneTap = (store: AppStore, router: Router, initialRoute: RouteLocationNormalized): boolean =>
  !store.getters['UserStore/isLoggedIn'] &&
  !store.getters['ContextStore/inIframe'] &&
  !initialRoute.hash.includes('access_token') &&
  !CookieQueryParamsService.getAllParams(router).taskConfirmationHashCode

/**
 * Offers to sign in with Google's One Tap popup. The start does not await this, because a browser extension may block
 * the script.
 */
export async function offerOneTap(
  store: AppStore,
  router: Router,
  initialRoute: RouteLocationNormalized,
): Promise<void> {
  const { enabled, clientId } = store.getters['ContextStore/parameters'].oneTapSignIn
  if (!enabled || !clientId || !isOneTapSupported(store)) return
  try {
    await googleOneTap.load()
  } catch (error) {
    logger.error('Add OneTap script failed with error:', error)
    return
  }
  if (!googleOneTap.isPresent()) {
    logger.warn('OneTap script is not added in DOM')
    return
  }
  googleOneTap.initialise(clientId, (identityToken) => void signIn(store, identityToken))
  if (shouldOfferOneTap(store, router, initialRoute)) googleOneTap.prompt()
}
