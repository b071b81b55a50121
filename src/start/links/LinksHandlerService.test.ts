import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'
import { LinksHandlerService } from '@/start/links/LinksHandlerService'

const confirmTask = vi.fn()
const loginByHashcode = vi.fn()
const performOauthLogin = vi.fn()
const resetRecentBooks = vi.fn()
const openPopup = vi.fn(async (_store: unknown, _popup: object) => undefined)
const openErrorToaster = vi.fn(async () => undefined)
const routeAfterLogin = vi.fn(async () => undefined)

let store: RootStore
let isLoggedIn: boolean
let router: Router

beforeEach(() => {
  vi.clearAllMocks()
  loginByHashcode.mockResolvedValue({ user: { id: 'guest' } })
  localStorage.clear()
  isLoggedIn = false
  store = createStoreForTest({
    ContextStore: {
      getters: {
        getClientReaderUrl: () => 'https://books.example/app/',
        getClientEditorUrl: () => 'https://edit.example/',
        getDefaultRoute: () => 'library',
        isEditorApp: () => false,
        appState: () => 'library',
      },
    },
    UserStore: {
      getters: { isAuthenticated: () => true, isLoggedIn: () => isLoggedIn, getUserId: () => 'guest' },
      actions: { confirmTask, loginByHashcode, performOauthLogin },
    },
    LoginStore: { actions: { routeAfterLogin, showCongratulationPopupIfNeed: async () => undefined } },
    RecentBookStore: { mutations: { resetRecentBooks } },
    ProgressStore: { mutations: { resetStore: () => undefined } },
    AssessmentStore: { actions: { startActualizeAssessmentHistory: async () => undefined } },
    ManagePopupStore: { actions: { openPopup, openErrorToaster } },
  })
  const routes = [{ path: '/:rest(.*)', name: 'library', component: { template: '<i />' } }]
  router = createRouter({ history: createMemoryHistory(), routes })
})

async function open(address: string): Promise<void> {
  await router.push(address)
  await LinksHandlerService.handle(store, router)
}

const openedPopups = () => openPopup.mock.calls.map(([, popup]) => popup)
const leftAddress = () => expect.poll(() => router.currentRoute.value.fullPath)

test('the link of a registration confirms it and signs in', async () => {
  confirmTask.mockResolvedValue({ data: { data: { taskType: 'RegisterUserProfile', status: 'Confirm' } } })
  await open('/?taskConfirmationHashCode=c&confirm=true')
  expect(confirmTask.mock.calls[0]?.[1]).toEqual({ taskConfirmationHashCode: 'c', confirm: 'true' })
  expect(loginByHashcode).toHaveBeenCalledOnce()
  expect(routeAfterLogin).toHaveBeenCalledOnce()
  expect(resetRecentBooks).not.toHaveBeenCalled()
  loginByHashcode.mockResolvedValue({ user: { id: 'stranger' } })
  await open('/?taskConfirmationHashCode=c&confirm=true')
  expect(resetRecentBooks).toHaveBeenCalledOnce()
})

test('a link that resets a password signs nobody in', async () => {
  confirmTask.mockResolvedValue({ data: { data: { taskType: 'ResetPassword', status: 'Confirm' } } })
  await open('/?taskConfirmationHashCode=c')
  expect(loginByHashcode).not.toHaveBeenCalled()
  expect(routeAfterLogin).not.toHaveBeenCalled()
  await leftAddress().toBe('/')
})

test('a code that the server does not know is taken out of the address, and its popup says so', async () => {
  confirmTask.mockResolvedValue({ data: { message: 'unknown' } })
  await open('/?taskConfirmationHashCode=c&x=1')
  expect(openedPopups()).toMatchObject([{ name: 'ConfirmationTaskPopup', popupContext: { hashCode: 'c' } }])
  expect(openedPopups()).not.toMatchObject([{ popupContext: { data: {} } }])
  await leftAddress().toBe('/')
})

test.each([
  ['a lost connection', () => confirmTask.mockRejectedValue(new Error('Network Error'))],
  ['an empty answer', () => confirmTask.mockResolvedValue({ data: null })],
])('after %s a code can be tried again', async (_, answer) => {
  answer()
  await open('/?taskConfirmationHashCode=c')
  expect(openErrorToaster).toHaveBeenCalledOnce()
  expect(openedPopups()).toEqual([])
  await leftAddress().toBe('/?taskConfirmationHashCode=c')
})

test.each(['/?state=google&access_token=t', '/#state=google&access_token=t', '/state=google&access_token=t'])(
  'the answer of a provider signs in: %s',
  async (address) => {
    await open(address)
    expect(performOauthLogin).toHaveBeenCalledWith(expect.anything(), {
      isRequestedHere: false,
      loginInfo: { state: 'google', access_token: 't' },
    })
    expect(routeAfterLogin).toHaveBeenCalledOnce()
  },
)

test('a value that holds "&" and "=" comes whole, with what stands before the hash', async () => {
  await open('/library/?lang=de#state=google&access_token=ab%3D%3Dc%26d')
  expect(performOauthLogin.mock.lastCall?.[1]).toEqual({
    isRequestedHere: false,
    loginInfo: { lang: 'de', state: 'google', access_token: 'ab==c&d' },
  })
})

test.each(['/?taskConfirmationHashCode=c', '/?state=google&access_token=t&signInCode=guessed'])(
  'nobody who is signed in becomes somebody else by a link: %s',
  async (address) => {
    isLoggedIn = true
    confirmTask.mockResolvedValue({ data: { data: { taskType: 'RegisterUserProfile', status: 'Confirm' } } })
    await open(address)
    expect(loginByHashcode).not.toHaveBeenCalled()
    expect(performOauthLogin).not.toHaveBeenCalled()
  },
)

test('the answer of a provider that was asked here may take the guest along, once', async () => {
  const asked = new URL(providerReturnUrl.addCode('https://books.example/'))
  const address = `/?state=google&access_token=t&${asked.hash.split('?')[1]}`
  await open(address)
  await open(address)
  expect(performOauthLogin.mock.calls.map(([, { isRequestedHere }]) => isRequestedHere)).toEqual([
    true,
    false,
  ])
  expect(resetRecentBooks).toHaveBeenCalledOnce()
})

test('a provider that refuses signs nobody in', async () => {
  await open('/?state=google&error_code=4')
  expect(performOauthLogin).not.toHaveBeenCalled()
  await leftAddress().toBe('/')
})

test.each([
  ['https://books.example/app/fox/', 'login', '"https://books.example/app/fox/"', 'logginByEmail'],
  ['https://books.example.org/', 'new', null, 'registration'],
  ['javascript:alert(1)', 'new', null, 'registration'],
])('an invitation to go on to %s', async (redirect, connect, kept, initState) => {
  localStorage.setItem('redirectAfterLogin', '"https://earlier.example/"')
  await open(`/?connect=${connect}&redirect=${encodeURIComponent(encodeURIComponent(redirect))}`)
  expect(localStorage.getItem('redirectAfterLogin')).toBe(kept)
  expect(openedPopups()).toEqual([{ name: 'Connect', popupContext: { initState } }])
  await leftAddress().toBe('/')
})
