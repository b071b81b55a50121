import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { appleSignIn } from '@/platform/appleSignIn'
import { phoneShell } from '@/platform/shells/phoneShell'
import { AuthTypes } from '@/session/AuthTypes'
import type { LoginRecord } from '@/session/UserService'

interface ProviderFailure {
  code?: string | number
  errorCode?: string | number
  error?: string
}

/** In the page the script tells it by words. */
const APPLE_CANCELLED = ['1000', '1001', '1003', 'popup_closed_by_user', 'user_cancelled_authorize']
const GOOGLE_CANCELLED = '12501'
const FACEBOOK_CANCELLED = 4201

const logger = getLogger('LoginStore')

async function signIn(store: AppStore, loginInfo: LoginRecord): Promise<void> {
  const authResult = await store.dispatch('UserStore/performOauthLogin', { loginInfo })
  await store.dispatch('LoginStore/handleAuthResult', authResult)
}

/** What the provider gives; nothing when the user has closed its window. */
async function askProvider<T>(
  ask: Promise<T>,
  isCancelled: (failure: ProviderFailure) => boolean,
  texts: { cancelled: string; failed: string },
): Promise<T | undefined> {
  try {
    return await ask
  } catch (error) {
    const failure = error as ProviderFailure | undefined
    if (failure && isCancelled(failure)) {
      logger.warn(texts.cancelled)
      return undefined
    }
    const reason = failure?.code ?? failure?.errorCode ?? failure?.error ?? error
    logger.fatal(`${texts.failed}: ${reason}`)
    throw error
  }
}

export async function signInWithGoogle(store: AppStore): Promise<void> {
  const request = phoneShell.signInWithGoogle()
  if (!request) return store.dispatch('UserStore/loginOauth', { provider: AuthTypes.GOOGLE })
  const answer = await askProvider(request, ({ code }) => String(code) === GOOGLE_CANCELLED, {
    cancelled: 'Google+ : user cancelled',
    failed: 'CANNOT LOGIN WITH Google+ ',
  })
  if (answer) await signIn(store, { state: 'google', access_token: answer.accessToken })
}

export async function signInWithFacebook(store: AppStore): Promise<void> {
  const request = phoneShell.signInWithFacebook()
  if (!request) return store.dispatch('UserStore/loginOauth', { provider: AuthTypes.FACEBOOK })
  const answer = await askProvider(request, ({ errorCode }) => Number(errorCode) === FACEBOOK_CANCELLED, {
    cancelled: 'Facebook : User cancelled dialog',
    failed: 'CANNOT LOGIN WITH Facebook ',
  })
  if (answer) await signIn(store, { state: 'facebook', access_token: answer.authResponse.accessToken })
}

const isAppleCancelled = ({ code, error }: ProviderFailure): boolean =>
  APPLE_CANCELLED.includes(String(code ?? error))
const appleTexts = { cancelled: 'User cancelled apple sign in', failed: 'CANNOT LOGIN WITH APPLE' }
const joinName = (...names: (string | undefined)[]): string => names.filter(Boolean).join(' ')

async function signInWithAppleScript(store: AppStore): Promise<void> {
  const answer = await askProvider(appleSignIn.signIn(), isAppleCancelled, appleTexts)
  if (!answer) return
  const { authorization, user } = answer
  if (authorization.state !== store.getters['UserStore/getAppleSignInState']) {
    logger.warn('Registered states are not equal for Sign in with Apple')
    return
  }
  const name = user && { name: joinName(user.name?.firstName, user.name?.lastName) }
  await signIn(store, { state: 'apple', identityToken: authorization.id_token, isWeb: true, ...name })
}

export async function signInWithApple(store: AppStore): Promise<void> {
  const request = phoneShell.signInWithApple()
  if (!request) return signInWithAppleScript(store)
  const answer = await askProvider(request, isAppleCancelled, appleTexts)
  if (!answer) return
  const { identityToken, fullName } = answer
  const name = joinName(fullName?.givenName, fullName?.familyName)
  await signIn(store, { state: 'apple', identityToken, name })
}
