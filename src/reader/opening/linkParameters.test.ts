import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { CookieUtils } from '@/core/storage/CookieUtils'
import { consumeCourseLink, consumeLinkedPosition } from '@/reader/opening/linkParameters'

async function openRoute(query: string) {
  const routes = [{ path: '/:slug?/', name: 'slug', component: { template: '<i />' } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(`/book/?${query}`)
  return router
}

afterEach(() => CookieUtils.deleteCookie('query_params'))

test.each([
  ['openOffset=-40', { openOffset: -40 }],
  ['openOffset=12px', { openOffset: 12 }],
  ['openOffset=top', { openOffset: 0 }],
  [
    'paraId=para_7&selectionString=7.0~7.9',
    { paragraphId: 'para_7', isOpenFromLink: true, highlight: { selectionString: '7.0~7.9' } },
  ],
  ['paraId=7', { paragraphId: 'para_7', isOpenFromLink: true }],
  ['paraId=100.0--106.170', { paragraphId: 'para_100', requiredLocator: '100.0', isOpenFromLink: true }],
  ['paraId=20.5', { paragraphId: 'para_20', requiredLocator: '20.5', isOpenFromLink: true }],
  ['paraId=a.b', {}],
  ['paraId=para_&openOffset=99999999', { openOffset: window.innerHeight }],
  ['other=1', {}],
])(
  'consumeLinkedPosition returns the position in the link parameters %s only once',
  async (query, position) => {
    const router = await openRoute(query)
    expect(consumeLinkedPosition(router)).toEqual(position)
    expect(consumeLinkedPosition(router)).toEqual({})
  },
)

test('consumeLinkedPosition also returns and removes a position in the cookie', async () => {
  CookieUtils.setCookie('query_params', { paraId: 'para_3', other: '1' })
  const router = await openRoute('')
  expect(consumeLinkedPosition(router)).toMatchObject({ paragraphId: 'para_3' })
  expect(CookieUtils.getCookie('query_params')).toBe('{"other":"1"}')
})

test.each([
  ['courseUrl=https%3A%2F%2Fa.test%2F1&courseName=First%2Bsteps%2520now', 'First steps now'],
  ['courseUrl=javascript:alert(1)&courseName=x', undefined],
  ['courseUrl=mailto:a@b.test&courseName=x', undefined],
  ['courseUrl=https:%25zz&courseName=x', undefined],
  ['courseUrl=https://a.test/', undefined],
])('for the link parameters %s, consumeCourseLink returns the course "%s"', async (query, name) => {
  const router = await openRoute(query)
  expect(consumeCourseLink(router)?.name).toBe(name)
  await expect.poll(() => router.currentRoute.value.query).toEqual({})
})
