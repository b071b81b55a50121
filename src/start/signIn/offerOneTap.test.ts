import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Router, RouteLocationNormalized } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { googleOneTap } from '@/platform/googleOneTap'
import { offerOneTap } from '@/start/signIn/offerOneTap'

const performOauthLogin = vi.fn()
const handleAuthResult = vi.fn(async () => true as const)
const load = vi.spyOn(googleOneTap, 'load')
const prompt = vi.fn()
/** The function that Google's script calls when the user has clicked the popup. */
let onCredential: ((answer: { credential: string }) => void) | undefined

beforeEach(() => {
  vi.clearAllMocks()
  onCredential = undefined
  load.mockResolvedValue()
  vi.spyOn(CookieQueryParamsService, 'getAllParams').mockReturnValue({})
  const initialize = ({ callback }: { callback: typeof onCredential }): void => void (onCredential = callback)
  Object.assign(window, { google: { accounts: { id: { initialize, prompt } } } })
})
afterEach(() => {
  delete window.google
})

const callOfferOneTap = (isLoggedIn = false) => {
  const no = () => false
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        parameters: () => ({ oneTapSignIn: { enabled: true, clientId: 'id' } }) as never,
        isChrome: () => true,
        ...{ isDevice: no, isElectron: no, isIosBrowser: no, inIframe: no },
        isOnline: () => true,
      },
    },
    UserStore: { getters: { isLoggedIn: () => isLoggedIn }, actions: { performOauthLogin } },
    LoginStore: { actions: { handleAuthResult } },
  })
  return offerOneTap(store, {} as Router, { hash: '' } as RouteLocationNormalized)
}

test('a click on the One Tap popup signs the user in like the sign-in popup, unless the server refuses', async () => {
  await callOfferOneTap()
  expect(prompt).toHaveBeenCalledOnce()
  performOauthLogin.mockRejectedValueOnce(new Error('refused'))
  onCredential?.({ credential: 't' })
  await expect.poll(() => performOauthLogin).toHaveBeenCalledOnce()
  performOauthLogin.mockResolvedValueOnce({ status: 'loggedIn' })
  onCredential?.({ credential: 't' })
  await expect.poll(() => handleAuthResult).toHaveBeenCalledOnce()
  expect(performOauthLogin.mock.lastCall?.[1]).toEqual({
    loginInfo: { state: 'googleOneTap', identityToken: 't', isWeb: true },
  })
})

test('the One Tap popup is not shown to signed-in users, or if its script is blocked', async () => {
  await callOfferOneTap(true)
  load.mockRejectedValueOnce(new Error('blocked'))
  await callOfferOneTap()
  expect(prompt).not.toHaveBeenCalled()
})
