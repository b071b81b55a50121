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

test.each([
  { start: '/fox/?q=tail#x', haveUser: false, end: '/fox/?q=tail#x', isStopped: false },
  { start: '/fox/', haveUser: false, end: '/fox/', isStopped: false },
  { start: '/offline/', haveUser: false, end: '/offline/', isStopped: false },
  { start: '/fox/?q=tail', haveUser: true, end: '/library/', isStopped: true },
  { start: '/', haveUser: false, end: '/library/', isStopped: true },
  { start: '/fox/', haveUser: false, isStarted: true, end: '/other/', isStopped: false },
  { start: '/?taskConfirmationHashCode=c', haveUser: true, end: '/other/', isStopped: false },
])('opened at $start with a user: $haveUser, a log-out ends at $end', async (given) => {
  const stopActualizeUser = vi.fn()
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        getDefaultRoute: () => 'library',
        appState: () => 'slug',
        isStoresInit: () => given.isStarted ?? false,
      },
    },
    UserStore: { actions: { stopActualizeUser } },
  })
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(given.start)
  const opened = router.currentRoute.value
  await router.push({ path: '/other/', query: router.currentRoute.value.query })
  await openPageAfterSignOut(store, router, opened, given.haveUser)
  expect(router.currentRoute.value.fullPath.replace(/(other.*)\?.*/, '$1')).toBe(given.end)
  expect(stopActualizeUser).toHaveBeenCalledTimes(given.isStopped ? 1 : 0)
})
