import { expect, onTestFinished, test } from 'vitest'
import { createRouter, createWebHashHistory } from 'vue-router'
import { whenRouterReady } from '@/start/links/whenRouterReady'

test('a URL that the user enters while the application starts is opened when the first page is ready', async () => {
  onTestFinished(() => history.replaceState(null, '', location.pathname + location.search))
  const component = { render: () => null }
  const routes = ['/', '/fox/'].map((path) => ({ path, component }))
  const router = createRouter({ history: createWebHashHistory(), routes })
  const start = Promise.withResolvers<void>()
  router.beforeEach(() => start.promise)
  void router.push('/')
  const ready = whenRouterReady(router)

  const hashChange = new Promise((resolve) => window.addEventListener('hashchange', resolve, { once: true }))
  location.hash = '#/fox/'
  await hashChange
  start.resolve()
  await ready
  await expect.poll(() => router.currentRoute.value.path).toBe('/fox/')
})
