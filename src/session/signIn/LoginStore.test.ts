import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { setAppRouter } from '@/core/appRouter'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { RootStore } from '@/core/store'
import { LoginStore } from '@/session/signIn/LoginStore'

let openPopups: string[]
let store: RootStore
let userData: { ageRange?: number[]; language?: string }
let areAnswersKnown: boolean
let isPristine: boolean
const openUrl = vi.fn(async () => undefined)
const openSystemExceptionToaster = vi.fn(async () => undefined)
const setUserId = vi.fn()
const updateSubscribe = vi.fn()

function createStore(brand: 'qor' | 'vorla' = 'qor'): void {
  store = createStoreForTest({
    LoginStore,
    ContextStore: {
      getters: {
        brand: () => brand,
        isOnline: () => true,
        getClientReaderUrl: () => 'https://books.example/',
      },
      actions: { openUrl },
    },
    UserStore: {
      getters: { isLoggedIn: () => true, getUserId: () => 'ann', getUserSegmentationData: () => userData },
      actions: {
        loginByEmail: async () => 'loggedIn',
        fetchUserSegmentationData: async () => areAnswersKnown,
      },
    },
    SubscriptionStore: {
      getters: { isPristine: () => isPristine },
      mutations: { setUserId },
      actions: { updateSubscribe },
    },
    ProgressStore: { mutations: { resetStore: () => undefined } },
    RecentBookStore: { mutations: { resetRecentBooks: () => undefined } },
    ManagePopupStore: {
      getters: {
        isPopupOpened: () => (name?: string) => (name ? openPopups.includes(name) : openPopups.length > 0),
        getPopupContext: () => () => null,
      },
      actions: {
        openPopup: async (_store, { name }) => void openPopups.push(name),
        closePopup: async (_store, { name }) =>
          void (openPopups = openPopups.filter((other) => other !== name)),
        openSystemExceptionToaster,
      },
    },
  })
}

beforeEach(() => {
  localStorage.clear()
  openUrl.mockClear()
  openPopups = []
  userData = {}
  areAnswersKnown = true
  isPristine = true
  const routes = [{ path: '/:rest(.*)', component: { template: '<i />' } }]
  setAppRouter(createRouter({ history: createMemoryHistory(), routes }))
  createStore()
})

test('after signing in, the password is deleted, and a popup asks new users for their age and language', async () => {
  openPopups = ['Connect']
  store.commit('LoginStore/setLoginPassword', 'secret')
  expect(await store.dispatch('LoginStore/loginByEmail')).toBe(true)
  await expect.poll(() => openPopups).toEqual(['UserSegmentationPopup'])
  expect(store.getters['LoginStore/getLoginPassword']).toBe('')
})

test("if a guest's email preferences cannot be saved in the account, an error appears, but the sign-in continues", async () => {
  isPristine = false
  updateSubscribe.mockRejectedValueOnce(new Error('refused'))
  expect(await store.dispatch('LoginStore/loginByEmail')).toBe(true)
  expect(setUserId).toHaveBeenCalledExactlyOnceWith(expect.anything(), 'ann')
  expect(openSystemExceptionToaster).toHaveBeenCalledOnce()
  await expect.poll(() => openPopups).toEqual(['UserSegmentationPopup'])
})

test.each([
  ['they have answered everything', () => (userData = { ageRange: [12, 18], language: 'EN' })],
  ['they have closed the questions before', () => LocalStorageJson.set('popupClosed', true)],
  ['their earlier answers could not be loaded', () => (areAnswersKnown = false)],
  ['another popup is open', () => (openPopups = ['ContactUsPopup'])],
  ['this edition has no questions', () => createStore('vorla')],
])(
  'if %s, users are not asked about themselves, and the page of their invitation opens',
  async (_reason, setUp) => {
    setUp()
    LocalStorageJson.set('redirectAfterLogin', 'https://books.example/gift/')
    await store.dispatch('LoginStore/tryShowSegmentationPopup')
    expect(openPopups).not.toContain('UserSegmentationPopup')
    expect(openUrl).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
      url: 'https://books.example/gift/',
      openTarget: '_self',
    })
  },
)

test('after signing in, a stored URL of another site does not open', async () => {
  userData = { ageRange: [12, 18], language: 'EN' }
  LocalStorageJson.set('redirectAfterLogin', 'https://elsewhere.example/')
  await store.dispatch('LoginStore/tryShowSegmentationPopup')
  expect(openUrl).not.toHaveBeenCalled()
  expect(localStorage.getItem('redirectAfterLogin')).toBeNull()
})

test('after signing in, the stored URL does not open while a popup shows the result of an emailed link', async () => {
  openPopups = ['ConfirmationTaskPopup']
  LocalStorageJson.set('redirectAfterLogin', 'https://books.example/gift/')
  await store.dispatch('LoginStore/tryShowSegmentationPopup')
  expect(openUrl).not.toHaveBeenCalled()
})
