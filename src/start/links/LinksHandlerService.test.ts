import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ref } from 'vue'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'
import { handleLinkParameters } from '@/start/stages/handleLinkParameters'

const confirmTask = vi.fn()
const loginByHashcode = vi.fn()
const performOauthLogin = vi.fn()
const resetRecentBooks = vi.fn()
const resetProgress = vi.fn()
const openPopup = vi.fn(async (_store: unknown, _popup: object) => undefined)
const openErrorToaster = vi.fn(async () => undefined)
const routeAfterLogin = vi.fn(async () => undefined)

let store: RootStore
let isLoggedIn: boolean
const userId = ref('')
let router: Router

beforeEach(() => {
  vi.clearAllMocks()
  loginByHashcode.mockResolvedValue({ user: { id: 'guest' } })
  localStorage.clear()
  sessionStorage.clear()
  isLoggedIn = false
  userId.value = 'guest'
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
      getters: { isAuthenticated: () => true, isLoggedIn: () => isLoggedIn, getUserId: () => userId.value },
      actions: { confirmTask, loginByHashcode, performOauthLogin },
    },
    LoginStore: { actions: { routeAfterLogin, showCongratulationPopupIfNeed: async () => undefined } },
    RecentBookStore: { mutations: { resetRecentBooks } },
    ProgressStore: { mutations: { resetStore: resetProgress } },
    AssessmentStore: { actions: { startActualizeAssessmentHistory: async () => undefined } },
    ManagePopupStore: { actions: { openPopup, openErrorToaster } },
  })
  const routes = [{ path: '/:rest(.*)', name: 'library', component: { template: '<i />' } }]
  router = createRouter({ history: createMemoryHistory(), routes })
})

async function openLink(url: string): Promise<void> {
  await router.push(url)
  await handleLinkParameters(store, router)
}

/** Returns the parameter by which the browser recognises the sign-in that it starts here. */
const startProviderSignIn = (): string =>
  providerReturnUrl.addCode('https://books.example/').replace(/^.*\?/, '')

const getOpenedPopups = () => openPopup.mock.calls.map(([, popup]) => popup)
const pollUrl = () => expect.poll(() => router.currentRoute.value.fullPath)

test('the link in the email for a new account confirms it and signs the user in', async () => {
  confirmTask.mockResolvedValue({ data: { data: { taskType: 'RegisterUserProfile', status: 'Confirm' } } })
  await openLink('/?taskConfirmationHashCode=c&confirm=true')
  expect(confirmTask.mock.calls[0]?.[1]).toEqual({ taskConfirmationHashCode: 'c', confirm: 'true' })
  expect(loginByHashcode).toHaveBeenCalledOnce()
  expect(routeAfterLogin).toHaveBeenCalledOnce()
  expect(resetRecentBooks).not.toHaveBeenCalled()
  loginByHashcode.mockImplementation(async () => ({ user: { id: (userId.value = 'stranger') } }))
  resetProgress.mockClear()
  await openLink('/?taskConfirmationHashCode=c&confirm=true')
  expect(resetRecentBooks).toHaveBeenCalledOnce()
  expect(resetProgress).toHaveBeenCalledOnce()
})

test('a link that resets a password does not sign the user in', async () => {
  confirmTask.mockResolvedValue({ data: { data: { taskType: 'ResetPassword', status: 'Confirm' } } })
  await openLink('/?taskConfirmationHashCode=c')
  expect(loginByHashcode).not.toHaveBeenCalled()
  expect(routeAfterLogin).not.toHaveBeenCalled()
  await pollUrl().toBe('/')
})

test('a confirmation code that the server does not know is removed from the URL, and a popup reports it', async () => {
  confirmTask.mockResolvedValue({ data: { message: 'unknown' } })
  await openLink('/?taskConfirmationHashCode=c&x=1')
  expect(getOpenedPopups()).toMatchObject([
    { name: 'ConfirmationTaskPopup', popupContext: { hashCode: 'c' } },
  ])
  expect(getOpenedPopups()).not.toMatchObject([{ popupContext: { data: {} } }])
  await pollUrl().toBe('/')
})

test.each([
  ['a lost connection', () => confirmTask.mockRejectedValue(new Error('Network Error'))],
  ['an empty response', () => confirmTask.mockResolvedValue({ data: null })],
])(
  'after %s, the confirmation code stays in the URL, so that the user can try again',
  async (_title, mockResponse) => {
    mockResponse()
    await openLink('/?taskConfirmationHashCode=c')
    expect(openErrorToaster).toHaveBeenCalledOnce()
    expect(getOpenedPopups()).toEqual([])
    await pollUrl().toBe('/?taskConfirmationHashCode=c')
  },
)

test.each([
  '/?CODE&state=google&access_token=t',
  '/?CODE#state=google&access_token=t',
  '/state=google&access_token=t&CODE',
  // The server has replaced the hash, which contained the code.
  '/state=google&access_token=t',
])('the parameters of a sign-in provider in %s sign the user in', async (url) => {
  await openLink(url.replace('CODE', startProviderSignIn()))
  expect(performOauthLogin.mock.lastCall?.[1]).toEqual({
    loginInfo: { state: 'google', access_token: 't' },
  })
  expect(routeAfterLogin).toHaveBeenCalledOnce()
})

test('the link parameters before and after the hash are used, even if a value contains "&" and "="', async () => {
  await openLink(`/library/?lang=de&${startProviderSignIn()}#state=google&access_token=ab%3D%3Dc%26d`)
  expect(performOauthLogin.mock.lastCall?.[1]).toEqual({
    loginInfo: { lang: 'de', state: 'google', access_token: 'ab==c&d' },
  })
})

test('a link that confirms a registration does not change the account of a signed-in user', async () => {
  isLoggedIn = true
  confirmTask.mockResolvedValue({ data: { data: { taskType: 'RegisterUserProfile', status: 'Confirm' } } })
  await openLink('/?taskConfirmationHashCode=c')
  expect(loginByHashcode).not.toHaveBeenCalled()
})

test.each<[string, { code: string; isSigningIn?: boolean; isMember?: boolean }]>([
  ['without a code', { code: '' }],
  ['without a code while a sign-in continues in another tab', { code: '', isSigningIn: true }],
  ['with a wrong code', { code: '&signInCode=guessed', isSigningIn: true }],
  ['with a wrong code if a user is signed in', { code: '&signInCode=null', isMember: true }],
])("a stranger's sign-in link is ignored: %s", async (_title, { code, isSigningIn, isMember = false }) => {
  isLoggedIn = isMember
  if (isSigningIn) startProviderSignIn()
  sessionStorage.clear()
  await openLink(`/?state=google&access_token=t${code}`)
  expect(performOauthLogin).not.toHaveBeenCalled()
  // A guest expects to be signed in, so they see an error.
  expect(openErrorToaster).toHaveBeenCalledTimes(isMember ? 0 : 1)
  await pollUrl().toBe('/')
})

test.each([
  ['the user has given up that sign-in', () => openLink('/')],
  [
    'the user has given up that sign-in with the button "Back"',
    () => window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })),
  ],
  ["the stranger's page has opened the tab", () => vi.stubGlobal('opener', window)],
])(
  "a stranger's sign-in link is ignored in a tab in which the user has started a sign-in, if %s",
  async (_title, setUp) => {
    onTestFinished(() => void vi.unstubAllGlobals())
    startProviderSignIn()
    await setUp()
    await openLink('/?state=google&access_token=t')
    expect(performOauthLogin).not.toHaveBeenCalled()
  },
)

test('a sign-in can be finished after a failure, and if another tab has started one too, but only once', async () => {
  const [firstTab, secondTab] = [startProviderSignIn(), startProviderSignIn()]
  const open = (code: string) => openLink(`/?state=google&access_token=t&${code}`)
  performOauthLogin.mockRejectedValueOnce(new Error('Network Error'))
  await open(firstTab)
  expect(openErrorToaster).toHaveBeenCalledOnce()
  await open(firstTab)
  expect(routeAfterLogin).toHaveBeenCalledOnce()
  await open(secondTab)
  expect(performOauthLogin).toHaveBeenCalledTimes(2)
})

test('the user is not signed in if the sign-in provider returns an error', async () => {
  await openLink(`/?state=google&error_code=4&${startProviderSignIn()}`)
  expect(performOauthLogin).not.toHaveBeenCalled()
  await pollUrl().toBe('/')
})

test.each([
  ['https://books.example/app/fox/', 'login', '"https://books.example/app/fox/"', 'logginByEmail'],
  ['https://books.example.org/', 'new', null, 'registration'],
  ['javascript:alert(1)', 'new', null, 'registration'],
])(
  'a link with the redirect %s opens the sign-in popup, and saves only URLs of our own clients',
  async (redirect, connect, savedUrl, initState) => {
    localStorage.setItem('redirectAfterLogin', '"https://earlier.example/"')
    await openLink(`/?connect=${connect}&redirect=${encodeURIComponent(encodeURIComponent(redirect))}`)
    expect(localStorage.getItem('redirectAfterLogin')).toBe(savedUrl)
    expect(getOpenedPopups()).toEqual([{ name: 'Connect', popupContext: { initState } }])
    await pollUrl().toBe('/')
  },
)
