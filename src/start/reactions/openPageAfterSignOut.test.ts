import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { openPageAfterSignOut } from '@/start/reactions/openPageAfterSignOut'

const page = { template: '<i />' }
const routes = [
  { path: '/library/', name: 'library', component: page },
  { path: '/offline/', name: 'offline', component: page },
  { path: '/:slug?/', name: 'slug', component: page },
]

interface Options {
  /** Whether a registered user was signed in. */
  haveUser?: boolean
  /** Whether the start is complete. */
  isStarted?: boolean
  /** Whether the regular refresh of the user's data is stopped. */
  isStopped?: boolean
}

test.each<[string, string, string, Options]>([
  ['a guest gets the book of the URL, with its query and hash', '/fox/?q=tail#x', '/fox/?q=tail#x', {}],
  ['a guest gets the book of the URL', '/fox/', '/fox/', {}],
  ['a guest gets the page of the URL', '/offline/', '/offline/', {}],
  ['a guest whose URL names no page gets the library', '/', '/library/', { isStopped: true }],
  ['a registered user gets the library', '/fox/?q=tail', '/library/', { haveUser: true, isStopped: true }],
  ['a guest stays on the open page if the start is complete', '/fox/', '/other/', { isStarted: true }],
  [
    'a user who has opened a confirmation link stays on the open page',
    '/?taskConfirmationHashCode=c',
    '/other/',
    { haveUser: true },
  ],
])(
  'after a sign-out, %s',
  async (_title, link, expectedPath, { haveUser = false, isStarted = false, isStopped = false }) => {
    const stopActualizeUser = vi.fn()
    const store = createStoreForTest({
      ContextStore: {
        getters: {
          getDefaultRoute: () => 'library',
          appState: () => 'slug',
          isStoresInit: () => isStarted,
        },
      },
      UserStore: { actions: { stopActualizeUser } },
    })
    const router = createRouter({ history: createMemoryHistory(), routes })
    await router.push(link)
    const initialRoute = router.currentRoute.value
    await router.push({ path: '/other/', query: router.currentRoute.value.query })
    await openPageAfterSignOut(store, router, initialRoute, haveUser)
    expect(router.currentRoute.value.fullPath.replace(/(other.*)\?.*/, '$1')).toBe(expectedPath)
    expect(stopActualizeUser).toHaveBeenCalledTimes(isStopped ? 1 : 0)
  },
)
