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
const setControlsDark = vi.fn()
const getUserProfile = vi.fn()
let isReaderDark: boolean
let store: RootStore
let router: Router

beforeEach(() => {
  Object.assign(user, { isAuthenticated: true, isAllowed: true })
  setControlsDark.mockClear()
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
        setAppState: () => undefined,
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
  installMiddleware(router, store, setControlsDark)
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
])('the URL %s opens the route "%s"', async (url, name, params) => {
  await router.push(url)
  expect(router.currentRoute.value).toMatchObject({ name, params })
})

test.each([
  [1, 'category-name'],
  [2, 'offline-fallback'],
])(
  'if the code that loads the data of a page is missing at %i of two attempts, the route is "%s"',
  async (count, name) => {
    const importDataLoader = vi.fn(async () => async () => ({}))
    for (let attempt = 0; attempt < count; attempt++)
      importDataLoader.mockRejectedValueOnce(new Error('offline'))
    Object.assign(router.resolve('/category/novels/').matched[0]!.meta, { importDataLoader })
    await router.push('/category/novels/')
    expect(router.currentRoute.value.name).toBe(name)
  },
)

test('the parameters of a sign-in provider are moved from the path to the query, and the library opens', async () => {
  await router.push('/access_token=xyz&state=abc')
  expect(router.currentRoute.value).toMatchObject({
    name: 'library',
    query: { state: 'abc', access_token: 'xyz' },
  })
})

test('parameters that are removed from the URL during the start do not appear in it again', async () => {
  vi.mocked(AppService.init).mockImplementationOnce(async () => {
    await router.replace('/library/')
    return undefined
  })
  await router.push('/access_token=xyz&state=abc')
  expect(router.currentRoute.value.fullPath).toBe('/library/')
})

test('without a session, a forbidden page is redirected to the default page with the parameters of the link', async () => {
  Object.assign(user, { isAuthenticated: false, isAllowed: false })
  await router.push('/library/?q=fox')
  expect(router.currentRoute.value.fullPath).toBe('/about/?q=fox')
})

test('no two pages have the same path', () => {
  const paths = pages.map(({ path }) => path)
  expect(new Set(paths).size).toBe(paths.length)
})

test('a page is cached only if the user stays on it for a while', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const cachePage = vi.spyOn(PwaService, 'cachePage').mockReturnValue()
  for (const url of ['/about/', '/library/', '/search/', '/search/?q=fox']) await router.push(url)
  vi.advanceTimersByTime(2000)
  expect(cachePage.mock.calls.map(([{ route }]) => route.name)).toEqual(['search'])
  vi.useRealTimers()
})

test('the night theme applies only to the reader, which sets the theme of its controls itself', async () => {
  await router.push('/fox/')
  expect(isReaderDark).toBe(true)
  expect(setControlsDark).not.toHaveBeenCalled()
  await router.push('/library/')
  expect(isReaderDark).toBe(false)
  expect(setControlsDark).toHaveBeenCalledWith(false)
})

test.each([
  ['a guest', 'about', { isLoggedIn: false, isUserAdmin: false }, {}],
  ['a user without a role', 'about', { isLoggedIn: true, isUserAdmin: false }, {}],
  ['an administrator', 'google-analytics', { isLoggedIn: true, isUserAdmin: true }, {}],
  [
    'a user who has just become an administrator',
    'google-analytics',
    { isLoggedIn: true, isUserAdmin: false },
    { isUserAdmin: true },
  ],
])('when %s opens a page for administrators, the route is "%s"', async (_title, name, oldRoles, newRoles) => {
  Object.assign(user, oldRoles)
  getUserProfile.mockImplementation(async () => void Object.assign(user, newRoles))
  await router.push('/google-analytics/')
  expect(router.currentRoute.value.name).toBe(name)
})
