import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { PwaService } from '@/platform/PwaService'
import { installMiddleware } from '@/start/middleware/installMiddleware'
import { pages, routes } from '@/start/routes'
import { AppService } from '@/start/stages/AppService'

vi.mock('@/start/loadReaderStores', () => ({
  loadReaderStores: async () => undefined,
}))

const user = reactive({ isAuthenticated: true, isAllowed: true, isLoggedIn: false, isUserAdmin: false })
const setDarkControls = vi.fn()
const getUserProfile = vi.fn()
let states: unknown[]
let isReaderDark: boolean
let store: RootStore
let router: Router

beforeEach(() => {
  Object.assign(user, { isAuthenticated: true, isAllowed: true })
  states = []
  setDarkControls.mockClear()
  vi.spyOn(AppService, 'init').mockResolvedValue(undefined)
  store = createStoreForTest({
    ContextStore: {
      getters: {
        getDefaultRoute: () => 'about',
        getAfterLoginRoute: () => 'library',
        getAfterOauthRoute: () => 'library',
        isAllowedPage: () => (name) => user.isAllowed || name === 'about',
      },
      mutations: {
        setAppState: (_state, { to }) => void states.push(to.name),
        setVuetifyDarkMode: (_state, isDark) => void (isReaderDark = isDark),
      },
    },
    UserStore: {
      getters: {
        isAuthenticated: () => user.isAuthenticated,
        isGuestUser: () => user.isAuthenticated,
        isLoggedIn: () => user.isLoggedIn,
        isUserAdmin: () => user.isUserAdmin,
      },
      actions: { getUserProfile },
    },
    ReadingSettingsStore: { getters: { getLocalStoredThemeName: () => () => 'night-theme-template' } },
  })
  const component = { template: '<i />' }
  router = createRouter({
    history: createMemoryHistory(),
    strict: true,
    routes: [
      ...pages.map((row) => ({ ...row, props: false, meta: { role: row.meta?.role }, component })),
      ...routes.filter(({ redirect }) => redirect),
    ],
  })
  installMiddleware(router, store, setDarkControls)
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['/', 'library', {}],
  ['/library/', 'library', {}],
  ['/library_fa', 'library_language', { pathMatch: 'fa' }],
  ['/library_fa/', 'library_language', { pathMatch: 'fa' }],
  ['/category/favorites/', 'category-favorites', {}],
  ['/category/novels/', 'category-name', { name: 'novels' }],
  ['/fox/', 'slug', { slug: 'fox' }],
  ['/fox', 'slug', { slug: 'fox' }],
  ['/category/novels', 'category-name', { name: 'novels' }],
  ['/no/such/page', 'about', {}],
  ['/login/', 'library', {}],
  ['/resetPassword/', 'about', {}],
])('%s opens "%s"', async (address, name, params) => {
  await router.push(address)
  expect(router.currentRoute.value).toMatchObject({ name, params })
})

test('the answer of a provider in the path becomes the query of the library', async () => {
  await router.push('/access_token=xyz&state=abc')
  expect(router.currentRoute.value).toMatchObject({
    name: 'library',
    query: { state: 'abc', access_token: 'xyz' },
  })
})

test('what a link has carried does not come back once it was followed', async () => {
  vi.mocked(AppService.init).mockImplementationOnce(async () => {
    await router.replace('/library/')
    return undefined
  })
  await router.push('/access_token=xyz&state=abc')
  expect(router.currentRoute.value.fullPath).toBe('/library/')
})

test('without a session a page that is not allowed gives way, and the link is kept', async () => {
  Object.assign(user, { isAuthenticated: false, isAllowed: false })
  await router.push('/library/?q=fox')
  expect(router.currentRoute.value.fullPath).toBe('/about/?q=fox')
})

test('each page has an address of its own', () => {
  const paths = pages.map(({ path }) => path)
  expect(new Set(paths).size).toBe(paths.length)
})

test('the page that somebody stays on is offered to the page cache, once', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const cachePage = vi.spyOn(PwaService, 'cachePage').mockReturnValue()
  for (const address of ['/about/', '/library/', '/search/', '/search/?q=fox']) await router.push(address)
  vi.advanceTimersByTime(2000)
  expect(cachePage.mock.calls.map(([{ route }]) => route.name)).toEqual(['search'])
  vi.useRealTimers()
})

test('only the reader is dark at night, and dresses its controls itself', async () => {
  await router.push('/fox/')
  expect(isReaderDark).toBe(true)
  expect(setDarkControls).not.toHaveBeenCalled()
  await router.push('/library/')
  expect(isReaderDark).toBe(false)
  expect(setDarkControls).toHaveBeenCalledWith(false)
})

test.each([
  ['a guest', { isLoggedIn: false, isUserAdmin: false }, {}, 'about'],
  ['a reader', { isLoggedIn: true, isUserAdmin: false }, {}, 'about'],
  ['an administrator', { isLoggedIn: true, isUserAdmin: true }, {}, 'google-analytics'],
  [
    'who has just become one',
    { isLoggedIn: true, isUserAdmin: false },
    { isUserAdmin: true },
    'google-analytics',
  ],
])('where the page for administrators leads %s', async (_, rights, newRights, name) => {
  Object.assign(user, rights)
  getUserProfile.mockImplementation(async () => void Object.assign(user, newRights))
  await router.push('/google-analytics/')
  expect(router.currentRoute.value.name).toBe(name)
})
