import { createApp, type App as VueApp } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import { setRunningStore } from '@/core/runningStore'
import { createAppStore } from '@/core/store'
import App from '@/start/App.vue'
import { routes } from '@/start/routes'
import { stores } from '@/start/stores'

export function createApplication(): VueApp {
  const store = createAppStore(stores)
  setRunningStore(store)
  const router = createRouter({ history: createWebHashHistory('./'), routes, strict: true })
  return createApp(App).use(store).use(router)
}
