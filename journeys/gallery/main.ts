import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createVuetifyPlugin } from '@/layouts/createVuetifyPlugin'
import { createTestStore } from '@/core/testStore'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import { getDirection } from '@/core/utilities/writingDirection'
import GalleryPage from './GalleryPage.vue'

/** The look is chosen in the address: ?brand=vorla&theme=NIGHT&language=fa */
const parameters = new URLSearchParams(location.search)
const brand = parameters.get('brand') ?? 'qor'
const theme = parameters.get('theme') ?? 'LIGHT'
const language = parameters.get('language') ?? 'en'

document.documentElement.classList.add('managepublication-scroll', 'guest-area')
document.body.classList.add(
  `${brand}-app`,
  'app-mode-reader',
  ReadingThemes[theme as keyof typeof ReadingThemes],
)
document.body.dir = getDirection(language)

const store = createTestStore({
  ContextStore: { getters: { getSystemLanguage: () => language } },
})
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/', component: GalleryPage },
    ...Object.values(RouteNames).map((name) => ({ path: `/${name}`, name, component: GalleryPage })),
  ],
})

const vuetify = createVuetifyPlugin(brand)
vuetify.theme.change(theme === 'NIGHT' ? 'dark' : 'light')
vuetify.locale.rtl.value = { ...vuetify.locale.rtl.value, en: getDirection(language) === 'rtl' }

createApp(GalleryPage).use(store).use(router).use(vuetify).mount('#application')
