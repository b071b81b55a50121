import { createApp, type App as VueApp } from 'vue'
import { createRouter, createWebHashHistory, type Router } from 'vue-router'
import { collectEarlyToasters } from '@/controls/popups/earlyToasters'
import { setPopupTable } from '@/controls/popups/popupRegistry'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { listenForHistorySteps } from '@/core/historyStepHandler'
import { setAppRouter } from '@/core/appRouter'
import { setRootStore } from '@/core/rootStore'
import { createAppStore } from '@/core/store'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { createVuetifyPlugin } from '@/layouts/createVuetifyPlugin'
import { installErrorHandlers } from '@/layouts/errors/installErrorHandlers'
import App from '@/start/App.vue'
import { showLoaderForSlowPages } from '@/start/middleware/showLoaderForSlowPages'
import { askBeforeLeaving } from '@/start/middleware/askBeforeLeaving'
import { installMiddleware } from '@/start/middleware/installMiddleware'
import { isSamePage } from '@/start/middleware/isSamePage'
import { loadPageDataOnNavigation } from '@/start/middleware/loadPageDataOnNavigation'
import { popups } from '@/start/popups'
import { routes } from '@/start/routes'
import { stores } from '@/start/stores'

/** Creates the application and its router. The first navigation starts the services, see `AppService`. */
export function createApplication(): { app: VueApp; router: Router } {
  LocalizationService.setContext(createTranslationRuntime())
  const store = createAppStore(stores)
  setRootStore(store)
  collectEarlyToasters(store)
  // Must run before the router adds its own listener for "popstate" events.
  listenForHistorySteps()
  const router = createRouter({
    history: createWebHashHistory('./'),
    routes,
    strict: true,
    // `false` keeps the scroll position.
    scrollBehavior: (to, from, savedPosition) =>
      isSamePage(to, from) || to.meta.restoresScroll ? false : (savedPosition ?? { top: 0 }),
  })
  setAppRouter(router)
  const vuetify = createVuetifyPlugin(BuiltInConfiguration.brand)
  // Navigation guards run in the order in which they are added.
  askBeforeLeaving(router, store)
  showLoaderForSlowPages(router, store)
  installMiddleware(router, store, (isDark) => vuetify.theme.change(isDark ? 'dark' : 'light'))
  loadPageDataOnNavigation(router, store)
  setPopupTable(popups)
  const app = createApp(App).use(store).use(router).use(vuetify)
  installErrorHandlers(app)
  return { app, router }
}
