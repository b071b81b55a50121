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

/**
 * The errors with which providers report that the user has canceled. Apple reports a number on phones, and a word in
 * browsers.
 */
const APPLE_CANCEL_CODES = ['1000', '1001', '1003', 'popup_closed_by_user', 'user_cancelled_authorize']
const GOOGLE_CANCEL_CODE = '12501'
const FACEBOOK_CANCEL_CODE = 4201

const logger = getLogger('LoginStore')

async function finishSignIn(store: AppStore, loginInfo: LoginRecord): Promise<void> {
  const authResult = await store.dispatch('UserStore/performOauthLogin', { loginInfo })
  await store.dispatch('LoginStore/handleAuthResult', authResult)
}

/** Returns the provider's response, or undefined if the user has canceled. */
async function waitForProvider<T>(
  request: Promise<T>,
  isCanceled: (failure: ProviderFailure) => boolean,
  messages: { canceled: string; failed: string },
): Promise<T | undefined> {
  try {
    return await request
  } catch (error) {
    const failure = error as ProviderFailure | undefined
    if (failure && isCanceled(failure)) {
      logger.warn(messages.canceled)
      return undefined
    }
    const reason = failure?.code ?? failure?.errorCode ?? failure?.error ?? error
    logger.fatal(`${messages.failed}: ${reason}`)
    throw error
  }
}

/** Signs in with the phone application's plugin. Elsewhere, the page of the provider opens instead. */
export async function signInWithGoogle(store: AppStore): Promise<void> {
  const request = phoneShell.signInWithGoogle()
  if (!request) return store.dispatch('UserStore/loginOauth', { provider: AuthTypes.GOOGLE })
  const response = await waitForProvider(request, ({ code }) => String(code) === GOOGLE_CANCEL_CODE, {
    canceled: 'Google+ : user cancelled',
    failed: 'CANNOT LOGIN WITH Google+ ',
  })
  if (response) await finishSignIn(store, { state: 'google', access_token: response.accessToken })
}

/** Like `signInWithGoogle`. */
export async function signInWithFacebook(store: AppStore): Promise<void> {
  const request = phoneShell.signInWithFacebook()
  if (!request) return store.dispatch('UserStore/loginOauth', { provider: AuthTypes.FACEBOOK })
  const response = await waitForProvider(
    request,
    ({ errorCode }) => Number(errorCode) === FACEBOOK_CANCEL_CODE,
    {
      canceled: 'Facebook : User cancelled dialog',
      failed: 'CANNOT LOGIN WITH Facebook ',
    },
  )
  if (response)
    await finishSignIn(store, { state: 'facebook', access_token: response.authResponse.accessToken })
}

const isAppleCanceled = ({ code, error }: ProviderFailure): boolean =>
  APPLE_CANCEL_CODES.includes(String(code ?? error))
const appleMessages = { canceled: 'User cancelled apple sign in', failed: 'CANNOT LOGIN WITH APPLE' }
const joinName = (...names: (string | undefined)[]): string => names.filter(Boolean).join(' ')

async function signInWithAppleScript(store: AppStore): Promise<void> {
  const response = await waitForProvider(appleSignIn.signIn(), isAppleCanceled, appleMessages)
  if (!response) return
  const { authorization, user } = response
  // Another website may have caused this response, which could sign the user in to a stranger's account.
  if (authorization.state !== store.getters['UserStore/getAppleSignInState']) {
    logger.warn('Registered states are not equal for Sign in with Apple')
    return
  }
  await finishSignIn(store, {
    state: 'apple',
    identityToken: authorization.id_token,
    isWeb: true,
    // Apple sends the name only when the user signs in to this application for the first time.
    ...(user && { name: joinName(user.name?.firstName, user.name?.lastName) }),
  })
}

/** Signs in with the phone application's plugin. Elsewhere, Apple's script opens a window. */
export async function signInWithApple(store: AppStore): Promise<void> {
  const request = phoneShell.signInWithApple()
  if (!request) return signInWithAppleScript(store)
  const response = await waitForProvider(request, isAppleCanceled, appleMessages)
  if (!response) return
  const { identityToken, fullName } = response
  const name = joinName(fullName?.givenName, fullName?.familyName)
  await finishSignIn(store, { state: 'apple', identityToken, name })
}
