import { createApp, type App as VueApp } from 'vue'
import { createRouter, createWebHashHistory, loadRouteLocation, type Router } from 'vue-router'
import { setPopupTable } from '@/controls/popups/popupRegistry'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { setRunningStore } from '@/core/runningStore'
import { createAppStore } from '@/core/store'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { createVuetifyPlugin } from '@/layouts/createVuetifyPlugin'
import { installErrorHooks } from '@/layouts/errors/installErrorHooks'
import App from '@/start/App.vue'
import { AppService } from '@/start/AppService'
import { loadReaderStores } from '@/start/loadReaderStores'
import { popups } from '@/start/popups'
import { routes } from '@/start/routes'
import { stores } from '@/start/stores'

/** The application with its router, whose first navigation waits for the start. */
export function createApplication(): { app: VueApp; router: Router } {
  LocalizationService.setContext(createTranslationRuntime())
  const store = createAppStore(stores)
  setRunningStore(store)
  const router = createRouter({ history: createWebHashHistory('./'), routes, strict: true })
  router.beforeEach(async (to) => {
    // The page's own script loads meanwhile; the router itself reports when it cannot.
    loadRouteLocation(to).catch(() => undefined)
    await AppService.init(store, router)
    if (to.name === RouteNames.PRESENT_PUBLICATION) await loadReaderStores(store)
  })
  setPopupTable(popups)
  const app = createApp(App).use(store).use(router).use(createVuetifyPlugin(BuiltInConfiguration.brand))
  installErrorHooks(app)
  return { app, router }
}
