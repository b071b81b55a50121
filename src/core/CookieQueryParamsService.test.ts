import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { CookieQueryParamsService as service } from '@/core/CookieQueryParamsService'
import { CookieUtils } from '@/core/storage/CookieUtils'

const cookie = 'query_params'

async function openRoute(address: string) {
  const page = { template: '<i />' }
  const routes = [{ path: '/:slug?/', name: 'slug', component: page }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(address)
  return router
}

const navigated = () => new Promise((resolve) => setTimeout(resolve))

afterEach(() => CookieUtils.deleteCookie(cookie))

test('the query wins in the whole set, the cookie wins for a single value', async () => {
  CookieUtils.setCookie(cookie, { a: '1', b: '2' })
  const router = await openRoute('/book/?a=9#state=x&access_token=t')

  expect(service.getAllParams(router)).toEqual({ a: '9', b: '2', state: 'x', access_token: 't' })
  expect(service.getQueryParamByRoute('a', router.currentRoute.value)).toBe('1')
})

test('a removed parameter leaves cookie and address, and the last one takes the cookie with it', async () => {
  CookieUtils.setCookie(cookie, { a: '1', b: '2' })
  const router = await openRoute('/book/?a=9&q=fox')

  service.removeParams(router, ['a'])
  await navigated()
  expect(CookieUtils.getCookie(cookie)).toBe('{"b":"2"}')
  expect(router.currentRoute.value.fullPath).toBe('/book/?b=2&q=fox')

  service.removeParams(router, ['b'])
  expect(CookieUtils.getCookie(cookie)).toBeNull()
})

test.each(['{broken', 'null'])(
  'the page that is being opened counts, the cookie %s does not',
  async (text) => {
    document.cookie = `${cookie}=${text}; Path=/;`
    const router = await openRoute('/')
    let seen = {}
    service.trackNavigation(router)
    router.beforeEach(() => {
      seen = service.getAllParams(router)
    })
    await router.push('/book/?paraId=para_3')
    expect(seen).toEqual({ paraId: 'para_3' })
    expect(service.getQueryParamByRoute('paraId', router.currentRoute.value)).toBe('para_3')
  },
)
