import { createMemoryHistory, createRouter, type RouteLocationNormalized } from 'vue-router'
import { afterEach, expect, test } from 'vitest'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { consumeOpenParameters, navigateToReader } from '@/reader/opening/readerNavigation'

const { state } = history
afterEach(() => history.replaceState(state, ''))

test.each([
  ['{"paraId":"para_7"}', { paraId: 'para_7', slug: 'fox' }],
  ['{"paraId":', { slug: 'fox' }],
  ['"para_7"', { slug: 'fox' }],
  [{ paraId: 'para_7' }, { slug: 'fox' }],
])(
  'after a reload, the book opens with the valid part of the parameters in the history: %j',
  (openParameters, request) => {
    history.replaceState({ current: '/fox/', openParameters }, '')
    const to = { fullPath: '/fox/', params: { slug: 'fox' } } as unknown as RouteLocationNormalized
    expect(consumeOpenParameters(to)).toEqual(request)
  },
)

test('if the user opens another book while the first one is loading, the second one opens at the requested position', async () => {
  const name = RouteNames.PRESENT_PUBLICATION
  const routes = [{ path: '/:slug', name, component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const firstLoading = PromiseUtils.createDeferred()
  const openedRequests: unknown[] = []
  router.beforeResolve(async (to) => {
    if (to.params.slug === 'fox') return firstLoading.promise
    await firstNavigation
    openedRequests.push(consumeOpenParameters(to))
  })
  const firstNavigation = navigateToReader(router, { slug: 'fox' })
  const request = { slug: 'owl', paragraphId: 'para_7' }
  const secondNavigation = navigateToReader(router, request)
  firstLoading.resolve()
  await secondNavigation
  expect(openedRequests).toEqual([request])
})
