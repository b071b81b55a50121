import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Router, RouteLocationNormalized } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { googleOneTap } from '@/platform/googleOneTap'
import { offerOneTap } from '@/start/signIn/offerOneTap'

const performOauthLogin = vi.fn()
const routeAfterLogin = vi.fn(async () => undefined)
const load = vi.spyOn(googleOneTap, 'load')
const prompt = vi.fn()
/** What Google calls when the user has tapped; a closed window calls nothing. */
let tap: ((answer: { credential: string }) => void) | undefined

beforeEach(() => {
  vi.clearAllMocks()
  tap = undefined
  load.mockResolvedValue()
  vi.spyOn(CookieQueryParamsService, 'getAllParams').mockReturnValue({})
  const initialize = ({ callback }: { callback: typeof tap }): void => void (tap = callback)
  Object.assign(window, { google: { accounts: { id: { initialize, prompt } } } })
})
afterEach(() => {
  delete window.google
})

const offer = (isLoggedIn = false) => {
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
    LoginStore: { actions: { routeAfterLogin, showCongratulationPopupIfNeed: async () => undefined } },
  })
  return offerOneTap(store, {} as Router, { hash: '' } as RouteLocationNormalized)
}

test('one tap signs in; a refused one leaves the guest as he is', async () => {
  await offer()
  expect(prompt).toHaveBeenCalledOnce()
  performOauthLogin.mockRejectedValueOnce(new Error('refused'))
  tap?.({ credential: 't' })
  await expect.poll(() => performOauthLogin).toHaveBeenCalledOnce()
  performOauthLogin.mockResolvedValueOnce({ status: 'loggedIn' })
  tap?.({ credential: 't' })
  await expect.poll(() => routeAfterLogin).toHaveBeenCalledOnce()
  expect(performOauthLogin.mock.lastCall?.[1]).toEqual({
    loginInfo: { state: 'googleOneTap', identityToken: 't', isWeb: true },
  })
})

test('nobody is asked who is signed in, nor where the script is blocked', async () => {
  await offer(true)
  load.mockRejectedValueOnce(new Error('blocked'))
  await offer()
  expect(prompt).not.toHaveBeenCalled()
})
