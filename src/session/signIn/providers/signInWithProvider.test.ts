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
const ask = vi.fn()
let store: RootStore

const placeOnPhone = (functions: object): void => void Object.assign(window, { phoneBridge: functions })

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
    name: 'google',
    place: () => placeOnPhone({ signInWithGoogle: ask }),
    signIn: signInWithGoogle,
    answer: { accessToken: 't' },
    cancelled: { code: 12501 },
    sent: { state: 'google', access_token: 't' },
  },
  {
    name: 'facebook',
    place: () => placeOnPhone({ signInWithFacebook: ask }),
    signIn: signInWithFacebook,
    answer: { authResponse: { accessToken: 't' } },
    cancelled: { errorCode: '4201' },
    sent: { state: 'facebook', access_token: 't' },
  },
  {
    name: 'apple on the phone',
    place: () => placeOnPhone({ signInWithApple: ask }),
    signIn: signInWithApple,
    answer: { identityToken: 't', fullName: { givenName: 'Ann', familyName: 'Vole' } },
    cancelled: { code: '1001' },
    sent: { state: 'apple', identityToken: 't', name: 'Ann Vole' },
  },
  {
    name: 'apple in the page',
    place: () => (window.AppleID = { auth: { init: () => undefined, signIn: ask } }),
    signIn: signInWithApple,
    answer: { authorization: { id_token: 't', state: 'ours' } },
    cancelled: { error: 'popup_closed_by_user' },
    sent: { state: 'apple', identityToken: 't', isWeb: true },
  },
])('$name signs in; a closed window changes nothing, a failure is told', async (provider) => {
  provider.place()
  ask.mockResolvedValueOnce(provider.answer)
  await provider.signIn(store)
  expect(performOauthLogin.mock.lastCall?.[1]).toEqual({ loginInfo: provider.sent })
  expect(handleAuthResult).toHaveBeenCalledOnce()

  const errors = countErrors()
  ask.mockRejectedValueOnce(provider.cancelled)
  await provider.signIn(store)
  expect(countErrors()).toBe(errors)
  ask.mockRejectedValueOnce({ code: 'broken' })
  await expect(provider.signIn(store)).rejects.toEqual({ code: 'broken' })
  expect(countErrors()).toBe(errors + 1)
  expect(performOauthLogin).toHaveBeenCalledOnce()
})

test('an answer of Apple that nobody here has asked for signs nobody in', async () => {
  window.AppleID = { auth: { init: () => undefined, signIn: ask } }
  ask.mockResolvedValueOnce({ authorization: { id_token: 't', state: 'theirs' } })
  await signInWithApple(store)
  expect(performOauthLogin).not.toHaveBeenCalled()
})
