import { createApp, type Component } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { setPopupTable } from '@/controls/popups/popupRegistry'
import { Brands } from '@/core/constants/application/Brands'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import { setRootStore } from '@/core/rootStore'
import { createAppStore, type RootStore } from '@/core/store'
import { getDirection } from '@/core/utilities/writingDirection'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { createVuetifyPlugin } from '@/layouts/createVuetifyPlugin'
import { popups } from '@/start/popups'
import { stores } from '@/start/stores'

/**
 * Shows a page with the store, popups, messages and theme of the application, but without its routes. The URL can set
 * the appearance, for example `?brand=vorla&theme=NIGHT&language=fa`. `prepare` runs before the page is rendered.
 */
export async function mountPage(
  page: Component,
  prepare?: (store: RootStore) => Promise<void>,
): Promise<void> {
  const parameters = new URLSearchParams(location.search)
  const brand = parameters.get('brand') === Brands.VORLA ? Brands.VORLA : Brands.QOR
  const theme = (parameters.get('theme') ?? 'LIGHT') as keyof typeof ReadingThemes
  const language = parameters.get('language') ?? 'en'

  document.documentElement.classList.add('managepublication-scroll', 'guest-area')
  document.body.classList.add(`${brand}-app`, 'app-mode-reader', ReadingThemes[theme])
  document.body.dir = getDirection(language)

  LocalizationService.setContext(createTranslationRuntime())
  await LocalizationService.loadAllEnglishMessages()
  await LocalizationService.changeLanguage(language, brand, 'reader')
  setPopupTable(popups)
  const store = createAppStore(stores)
  setRootStore(store)
  store.commit('ContextStore/setSystemLanguage', language)
  await prepare?.(store)

  // Controls can link to the application's routes. All of them show this page.
  const paths = ['/', ...Object.values(RouteNames).map((name) => `/${name}`)]
  const router = createRouter({
    history: createMemoryHistory(),
    routes: paths.map((path) => ({ path, name: path.slice(1) || 'gallery', component: page })),
  })

  const vuetify = createVuetifyPlugin(brand)
  void vuetify.theme.change(theme === 'NIGHT' ? 'dark' : 'light')
  vuetify.locale.current.value = getDirection(language) === 'rtl' ? 'ar' : 'en'

  createApp(page).use(store).use(router).use(vuetify).mount('#application')
}
