import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { getPageKey } from '@/core/getPageKey'
import type { PageDataLoader } from '@/core/PageDataLoader'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { loadPageDataOnNavigation } from '@/start/middleware/loadPageDataOnNavigation'

const component = { render: () => null }

test('if the user returns to a book before another one has opened, its data is loaded again', async () => {
  const requestedSlugs: unknown[] = []
  const slowBook = PromiseUtils.createDeferred()
  const loadData: PageDataLoader = async (_store, { params: { slug } }) => {
    requestedSlugs.push(slug)
    if (slug === 'slow') await slowBook.promise
    return { slug }
  }
  const meta = { importDataLoader: async () => loadData }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:slug', component, meta }],
  })
  loadPageDataOnNavigation(router, createStoreForTest({}))
  await router.push('/fox')
  const key = getPageKey(router.currentRoute.value)
  await router.push('/fox?page=2')
  expect(getPageKey(router.currentRoute.value)).toBe(key)

  const canceledNavigation = router.push('/slow')
  await expect.poll(() => requestedSlugs).toEqual(['fox', 'slow'])
  await router.push('/fox?page=2')
  slowBook.resolve()
  await canceledNavigation
  await expect.poll(() => getPageKey(router.currentRoute.value)).not.toBe(key)
  expect(router.currentRoute.value).toMatchObject({
    fullPath: '/fox?page=2',
    meta: { pageData: { slug: 'fox' } },
  })
  expect(requestedSlugs).toEqual(['fox', 'slow', 'fox'])
})

test('if the user opens two more pages while the data of one is loading, only that of the last page follows', async () => {
  const requestedSlugs: unknown[] = []
  const slowBook = PromiseUtils.createDeferred()
  const loadData: PageDataLoader = async (_store, { params: { slug } }) => {
    requestedSlugs.push(slug)
    if (slug === 'slow') await slowBook.promise
    return {}
  }
  const meta = { importDataLoader: async () => loadData }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:slug', component, meta }],
  })
  loadPageDataOnNavigation(router, createStoreForTest({}))
  const navigations = []
  for (const path of ['/slow', '/hen', '/owl']) {
    navigations.push(router.push(path))
    // Waits until the navigation has reached the data of the first page.
    await new Promise((resolve) => setTimeout(resolve))
  }
  slowBook.resolve()
  await Promise.all(navigations)
  expect(requestedSlugs).toEqual(['slow', 'owl'])
})

test('after quick steps back and forward in the history, the URL matches the shown page', async () => {
  const slowLoading = PromiseUtils.createDeferred()
  let isSlow = false
  const loadData: PageDataLoader = async () => {
    if (isSlow) await slowLoading.promise
    return {}
  }
  const history = createMemoryHistory()
  const meta = { importDataLoader: async () => loadData }
  const router = createRouter({ history, routes: [{ path: '/:slug', component, meta }] })
  loadPageDataOnNavigation(router, createStoreForTest({}))
  for (const url of ['/fox', '/hen', '/owl']) await router.push(url)

  isSlow = true
  const endedNavigations: string[] = []
  router.afterEach(({ path }) => void endedNavigations.push(path))
  for (const delta of [-1, -1, 1, 1]) {
    router.go(delta)
    // Waits until the navigation has reached `loadData`.
    await new Promise((resolve) => setTimeout(resolve))
  }
  slowLoading.resolve()
  await expect.poll(() => endedNavigations).toHaveLength(4)
  expect([router.currentRoute.value.path, history.location]).toEqual(['/owl', '/owl'])
})
