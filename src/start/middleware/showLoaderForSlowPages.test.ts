import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { showLoaderForSlowPages } from '@/start/middleware/showLoaderForSlowPages'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the loader is shown while a page takes long to open, and hidden when that page or another one opens', async () => {
  const loaderCalls: string[] = []
  const store = createStoreForTest({
    ManagePopupStore: {
      actions: {
        startLoader: async () => void loaderCalls.push('start'),
        finishLoader: async () => void loaderCalls.push('finish'),
      },
    },
  })
  const component = { render: () => null }
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:name', component }] })
  showLoaderForSlowPages(router, store)
  const slowPage = PromiseUtils.createDeferred()
  router.beforeEach(async ({ params }) => {
    if (params.name === 'slow') await slowPage.promise
  })
  await router.push('/library')
  await router.push('/quick')
  await vi.advanceTimersByTimeAsync(1000)
  expect(loaderCalls).toEqual([])

  const slowNavigation = router.push('/slow')
  await vi.advanceTimersByTimeAsync(1000)
  expect(loaderCalls).toEqual(['start'])
  await router.push('/library')
  slowPage.resolve()
  await slowNavigation
  expect(loaderCalls).toEqual(['start', 'finish'])
})
