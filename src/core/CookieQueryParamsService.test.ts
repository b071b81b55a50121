import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { CookieQueryParamsService as service } from '@/core/CookieQueryParamsService'
import { CookieUtils } from '@/core/storage/CookieUtils'

const cookie = 'query_params'

async function openRoute(url: string) {
  const page = { template: '<i />' }
  const routes = [{ path: '/:slug?/', name: 'slug', component: page }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(url)
  return router
}

const waitForNavigation = () => new Promise((resolve) => setTimeout(resolve))

afterEach(() => CookieUtils.deleteCookie(cookie))

test('getAllParams prefers the query to the cookie, and getQueryParamByRoute prefers the cookie', async () => {
  CookieUtils.setCookie(cookie, { a: '1', b: '2' })
  const router = await openRoute('/book/?a=9#state=x&access_token=t')

  expect(service.getAllParams(router)).toEqual({ a: '9', b: '2', state: 'x', access_token: 't' })
  expect(service.getQueryParamByRoute('a', router.currentRoute.value)).toBe('1')
})

test('removeParams removes a parameter from the cookie and the URL, and deletes an empty cookie', async () => {
  CookieUtils.setCookie(cookie, { a: '1', b: '2' })
  const router = await openRoute('/book/?a=9&q=fox')

  service.removeParams(router, ['a'])
  await waitForNavigation()
  expect(CookieUtils.getCookie(cookie)).toBe('{"b":"2"}')
  expect(router.currentRoute.value.fullPath).toBe('/book/?b=2&q=fox')

  service.removeParams(router, ['b'])
  expect(CookieUtils.getCookie(cookie)).toBeNull()
})

test('removeParams does not cancel the navigation to another page', async () => {
  const router = await openRoute('/book/?a=9')
  service.trackNavigation(router)
  router.beforeResolve(() => service.removeParams(router, ['a']))
  await router.push('/account/')
  await waitForNavigation()
  expect(router.currentRoute.value.fullPath).toBe('/account/')
})

test.each(['{broken', 'null'])(
  'with the invalid cookie %s, getAllParams returns the parameters of the route that is opening',
  async (text) => {
    document.cookie = `${cookie}=${text}; Path=/;`
    const router = await openRoute('/')
    let paramsInGuard = {}
    service.trackNavigation(router)
    router.beforeEach(() => {
      paramsInGuard = service.getAllParams(router)
    })
    await router.push('/book/?paraId=para_3')
    expect(paramsInGuard).toEqual({ paraId: 'para_3' })
    expect(service.getQueryParamByRoute('paraId', router.currentRoute.value)).toBe('para_3')
  },
)

test('removeParams still changes the URL after a page could not be loaded', async () => {
  const router = await openRoute('/book/?a=9')
  service.trackNavigation(router)
  router.beforeResolve((to) => {
    if (to.path === '/account/') throw new Error('offline')
  })
  await router.push('/account/').catch(() => undefined)
  service.removeParams(router, ['a'])
  await waitForNavigation()
  expect(router.currentRoute.value.fullPath).toBe('/book/')
})
