import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { getPageKey } from '@/core/getPageKey'
import type { PageDataLoader } from '@/core/PageDataLoader'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { loadPageDataOnNavigation } from '@/start/middleware/loadPageDataOnNavigation'

const component = { render: () => null }

test('whoever comes back before the next book has opened gets his own built anew', async () => {
  const asked: unknown[] = []
  const slowBook = PromiseUtils.createDeferred()
  const step: PageDataLoader = async (_store, { params: { slug } }) => {
    asked.push(slug)
    if (slug === 'slow') await slowBook.promise
    return { slug }
  }
  const meta = { importDataLoader: async () => step }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:slug', component, meta }],
  })
  loadPageDataOnNavigation(router, createStoreForTest({}))
  await router.push('/fox')
  const key = getPageKey(router.currentRoute.value)
  await router.push('/fox?page=2')
  expect(getPageKey(router.currentRoute.value)).toBe(key)

  const leaving = router.push('/slow')
  await expect.poll(() => asked).toEqual(['fox', 'slow'])
  await router.push('/fox?page=2')
  slowBook.resolve()
  await leaving
  await expect.poll(() => getPageKey(router.currentRoute.value)).not.toBe(key)
  expect(router.currentRoute.value).toMatchObject({
    fullPath: '/fox?page=2',
    meta: { pageData: { slug: 'fox' } },
  })
  expect(asked).toEqual(['fox', 'slow', 'fox'])
})

test('whoever goes back and forth faster than pages come ends at the address of his page', async () => {
  const pause = PromiseUtils.createDeferred()
  let isSlow = false
  const step: PageDataLoader = async () => {
    if (isSlow) await pause.promise
    return {}
  }
  const history = createMemoryHistory()
  const meta = { importDataLoader: async () => step }
  const router = createRouter({ history, routes: [{ path: '/:slug', component, meta }] })
  loadPageDataOnNavigation(router, createStoreForTest({}))
  for (const address of ['/fox', '/hen', '/owl']) await router.push(address)

  isSlow = true
  const ended: string[] = []
  router.afterEach(({ path }) => void ended.push(path))
  for (const delta of [-1, -1, 1, 1]) {
    router.go(delta)
    // Long enough to reach the step, which waits.
    await new Promise((resolve) => setTimeout(resolve))
  }
  pause.resolve()
  await expect.poll(() => ended).toHaveLength(4)
  expect([router.currentRoute.value.path, history.location]).toEqual(['/owl', '/owl'])
})
