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
  /** For a test that goes on without it; at its end it goes by itself. */
  unmount(): void
}

/** A component on the page of a test, with the control kit and a router; a warning of the framework fails the test. */
export async function mountForTest(
  component: Component,
  {
    store,
    props = {},
    paths = {},
  }: { store: RootStore; props?: Record<string, unknown>; paths?: Record<string, string> },
): Promise<Mounted> {
  LocalizationService.setContext(createTranslationRuntime())
  await LocalizationService.loadFullEnglish()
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
