import { onTestFinished } from 'vitest'
import { createApp, h, type Component } from 'vue'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RootStore } from '@/core/store'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { createVuetifyPlugin } from '@/layouts/createVuetifyPlugin'

interface Mounted {
  element: HTMLElement
  router: Router
  /** Only for tests that continue without the component. It is always unmounted at the end of the test. */
  unmount(): void
}

interface MountOptions {
  store: RootStore
  props?: Record<string, unknown>
  /** Paths by route name. By default, the path is "/" and the name of the route. */
  paths?: Record<string, string>
}

/** Mounts a component with Vuetify, a router and the English messages. Warnings and errors make the test fail. */
export async function mountForTest(
  component: Component,
  { store, props = {}, paths = {} }: MountOptions,
): Promise<Mounted> {
  LocalizationService.setContext(createTranslationRuntime())
  await LocalizationService.loadAllEnglishMessages()
  const routes = Object.values(RouteNames).map((name) => ({
    path: paths[name] ?? `/${name}`,
    name,
    component: { render: () => null },
  }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push({ name: RouteNames.MANAGE_PUBLICATION })
  const element = document.body.appendChild(document.createElement('div'))
  const app = createApp({ render: () => h(component, props) })
  app.config.warnHandler = (warning, _component, trace) => {
    // After this warning, Vue throws the error itself, which says more.
    if (warning.startsWith('Unhandled error')) return
    throw new Error(`${warning}${trace}`)
  }
  app.use(store).use(router).use(createVuetifyPlugin('qor')).mount(element)
  let isMounted = true
  function unmount(): void {
    if (!isMounted) return
    isMounted = false
    app.unmount()
    element.remove()
  }
  onTestFinished(unmount)
  return { element, router, unmount }
}
