import { onTestFinished } from 'vitest'
import { createApp, h, type Component, type Slots } from 'vue'
import { createMemoryHistory, createRouter, type RouteRecordRaw } from 'vue-router'
import type { RunningStore } from '@/core/store'
import { createTestStore } from '@/core/testStore'
import { createVuetifyPlugin } from '@/layouts/createVuetifyPlugin'

interface Surroundings {
  slots?: Record<string, (data: never) => unknown>
  store?: RunningStore
  routes?: RouteRecordRaw[]
}

/** Shows a control in the page until the test ends; it follows reactive properties. */
export function mountControl(component: Component, props: object = {}, surroundings: Surroundings = {}) {
  const { slots = {}, store = createTestStore({}), routes = [] } = surroundings
  const host = document.createElement('div')
  document.body.append(host)
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/', component: {} }, ...routes],
  })
  const app = createApp(() => h(component, { ...props }, slots as unknown as Slots))
  app.use(store).use(router).use(createVuetifyPlugin('qor')).mount(host)
  onTestFinished(() => {
    app.unmount()
    host.remove()
  })
  return { host, router }
}
