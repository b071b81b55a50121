import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { showLoaderForSlowPages } from '@/start/middleware/showLoaderForSlowPages'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a page that is long on its way says so until it or the next one is there', async () => {
  const signs: string[] = []
  const store = createStoreForTest({
    ManagePopupStore: {
      actions: {
        startLoader: async () => void signs.push('start'),
        finishLoader: async () => void signs.push('finish'),
      },
    },
  })
  const component = { render: () => null }
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/:name', component }] })
  showLoaderForSlowPages(router, store)
  const slow = PromiseUtils.createDeferred()
  router.beforeEach(async ({ params }) => {
    if (params.name === 'slow') await slow.promise
  })
  await router.push('/library')
  await router.push('/quick')
  await vi.advanceTimersByTimeAsync(1000)
  expect(signs).toEqual([])

  const leaving = router.push('/slow')
  await vi.advanceTimersByTimeAsync(1000)
  expect(signs).toEqual(['start'])
  await router.push('/library')
  slow.resolve()
  await leaving
  expect(signs).toEqual(['start', 'finish'])
})
