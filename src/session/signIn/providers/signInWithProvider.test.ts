import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import {
  signInWithApple,
  signInWithFacebook,
  signInWithGoogle,
} from '@/session/signIn/providers/signInWithProvider'

const outcome = { status: 'loggedIn', isRegistered: true, isNewUser: false } as const
const performOauthLogin = vi.fn(async (_store: unknown, _login: object) => outcome)
const handleAuthResult = vi.fn()
const requestSignIn = vi.fn()
let store: RootStore

const addPhoneBridge = (functions: object): void => void Object.assign(window, { phoneBridge: functions })

const countErrors = (): number => {
  const { savedLogs } = console as unknown as { savedLogs: { type: string }[] }
  return savedLogs.filter(({ type }) => type === 'ERROR' || type === 'FATAL').length
}

beforeEach(() => {
  vi.clearAllMocks()
  store = createStoreForTest({
    UserStore: { getters: { getAppleSignInState: () => 'ours' }, actions: { performOauthLogin } },
    LoginStore: { actions: { handleAuthResult } },
  })
})
afterEach(() => {
  delete window.phoneBridge
  delete window.AppleID
})

test.each([
  {
    name: 'Google',
    addProvider: () => addPhoneBridge({ signInWithGoogle: requestSignIn }),
    signIn: signInWithGoogle,
    response: { accessToken: 't' },
    cancelError: { code: 12501 },
    loginInfo: { state: 'google', access_token: 't' },
  },
  {
    name: 'Facebook',
    addProvider: () => addPhoneBridge({ signInWithFacebook: requestSignIn }),
    signIn: signInWithFacebook,
    response: { authResponse: { accessToken: 't' } },
    cancelError: { errorCode: '4201' },
    loginInfo: { state: 'facebook', access_token: 't' },
  },
  {
    name: 'Apple on a phone',
    addProvider: () => addPhoneBridge({ signInWithApple: requestSignIn }),
    signIn: signInWithApple,
    response: { identityToken: 't', fullName: { givenName: 'Ann', familyName: 'Vole' } },
    cancelError: { code: '1001' },
    loginInfo: { state: 'apple', identityToken: 't', name: 'Ann Vole' },
  },
  {
    name: 'Apple in a browser',
    addProvider: () => (window.AppleID = { auth: { init: () => undefined, signIn: requestSignIn } }),
    signIn: signInWithApple,
    response: { authorization: { id_token: 't', state: 'ours' } },
    cancelError: { error: 'popup_closed_by_user' },
    loginInfo: { state: 'apple', identityToken: 't', isWeb: true },
  },
])(
  'with $name, a response signs the user in, canceling does nothing, and an error is logged and thrown',
  async (provider) => {
    provider.addProvider()
    requestSignIn.mockResolvedValueOnce(provider.response)
    await provider.signIn(store)
    expect(performOauthLogin.mock.lastCall?.[1]).toEqual({ loginInfo: provider.loginInfo })
    expect(handleAuthResult).toHaveBeenCalledOnce()

    const errors = countErrors()
    requestSignIn.mockRejectedValueOnce(provider.cancelError)
    await provider.signIn(store)
    expect(countErrors()).toBe(errors)
    requestSignIn.mockRejectedValueOnce({ code: 'broken' })
    await expect(provider.signIn(store)).rejects.toEqual({ code: 'broken' })
    expect(countErrors()).toBe(errors + 1)
    expect(performOauthLogin).toHaveBeenCalledOnce()
  },
)

test('a response of Apple with an unknown state does not sign the user in', async () => {
  window.AppleID = { auth: { init: () => undefined, signIn: requestSignIn } }
  requestSignIn.mockResolvedValueOnce({ authorization: { id_token: 't', state: 'theirs' } })
  await signInWithApple(store)
  expect(performOauthLogin).not.toHaveBeenCalled()
})
