import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { getPageKey } from '@/core/getPageKey'
import type { PageDataStep } from '@/core/PageDataStep'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { preparePages } from '@/start/middleware/preparePages'

test('whoever comes back before the next book has opened gets his own built anew', async () => {
  const asked: unknown[] = []
  const slowBook = PromiseUtils.createDeferred()
  const step: PageDataStep = async (_store, { params: { slug } }) => {
    asked.push(slug)
    if (slug === 'slow') await slowBook.promise
    return { slug }
  }
  const meta = { loadDataStep: async () => step }
  const component = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:slug', component, meta }],
  })
  preparePages(router, createStoreForTest({}))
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
