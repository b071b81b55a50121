import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { setAppRouter } from '@/core/appRouter'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { RootStore } from '@/core/store'
import { LoginStore } from '@/session/signIn/LoginStore'

let opened: string[]
let store: RootStore
let about: { ageRange?: number[]; language?: string }
let isOnline: boolean
const openUrl = vi.fn(async () => undefined)

function createStore(brand: 'qor' | 'vorla' = 'qor'): void {
  store = createStoreForTest({
    LoginStore,
    ContextStore: {
      getters: {
        brand: () => brand,
        isOnline: () => isOnline,
        getClientReaderUrl: () => 'https://books.example/',
      },
      actions: { openUrl },
    },
    UserStore: {
      getters: { isLoggedIn: () => true, getUserSegmentationData: () => about },
      actions: { loginByEmail: async () => 'loggedIn', fetchUserSegmentationData: async () => undefined },
    },
    SubscriptionStore: { getters: { isPristine: () => true } },
    ProgressStore: { mutations: { resetStore: () => undefined } },
    RecentBookStore: { mutations: { resetRecentBooks: () => undefined } },
    ManagePopupStore: {
      getters: {
        isPopupOpened: () => (name?: string) => (name ? opened.includes(name) : opened.length > 0),
        getPopupContext: () => () => null,
      },
      actions: {
        openPopup: async (_store, { name }) => void opened.push(name),
        closePopup: async (_store, { name }) => void (opened = opened.filter((other) => other !== name)),
      },
    },
  })
}

beforeEach(() => {
  localStorage.clear()
  openUrl.mockClear()
  opened = []
  about = {}
  isOnline = true
  const routes = [{ path: '/:rest(.*)', component: { template: '<i />' } }]
  setAppRouter(createRouter({ history: createMemoryHistory(), routes }))
  createStore()
})

test('a new user is asked about himself once the sign-in has closed, and his password is forgotten', async () => {
  opened = ['Connect']
  store.commit('LoginStore/setLoginPassword', 'secret')
  expect(await store.dispatch('LoginStore/loginByEmail')).toBe(true)
  await expect.poll(() => opened).toEqual(['UserSegmentationPopup'])
  expect(store.getters['LoginStore/getLoginPassword']).toBe('')
})

test.each([
  { why: 'he has told all', prepare: () => (about = { ageRange: [12, 18], language: 'EN' }) },
  { why: 'he did not want to', prepare: () => LocalStorageJson.set('popupClosed', true) },
  { why: 'what he has told is unknown without a network', prepare: () => (isOnline = false) },
  { why: 'another popup is open', prepare: () => (opened = ['ContactUsPopup']) },
  { why: 'the edition asks nobody', prepare: () => createStore('vorla') },
])('nobody is asked when $why, and goes on to where he was invited', async ({ prepare }) => {
  prepare()
  LocalStorageJson.set('redirectAfterLogin', 'https://books.example/gift/')
  await store.dispatch('LoginStore/tryShowSegmentationPopup')
  expect(opened).not.toContain('UserSegmentationPopup')
  expect(openUrl).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    url: 'https://books.example/gift/',
    openTarget: '_self',
  })
})

test('an address of somebody else is not followed', async () => {
  about = { ageRange: [12, 18], language: 'EN' }
  LocalStorageJson.set('redirectAfterLogin', 'https://elsewhere.example/')
  await store.dispatch('LoginStore/tryShowSegmentationPopup')
  expect(openUrl).not.toHaveBeenCalled()
  expect(localStorage.getItem('redirectAfterLogin')).toBeNull()
})

test('while a confirmation is open its closing goes on, not the start', async () => {
  opened = ['ConfirmationTaskPopup']
  LocalStorageJson.set('redirectAfterLogin', 'https://books.example/gift/')
  await store.dispatch('LoginStore/tryShowSegmentationPopup')
  expect(openUrl).not.toHaveBeenCalled()
})
