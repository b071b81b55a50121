import type { App } from 'vue'
import type { AppStore } from '@/core/store'

const installations = new WeakMap<App, Promise<void>>()
const installedApps = new WeakSet<App>()

async function loadSearchPlugin(app: App, store: AppStore): Promise<void> {
  const { searchPlugin } = await import('@/search/element/searchPlugin')
  app.use(searchPlugin, store)
  installedApps.add(app)
  await store.dispatch('ContextStore/setSearchLoaded', true)
}

export const isSearchInstalled = (app?: App): boolean => Boolean(app && installedApps.has(app))

/** Loads the code of the search, but only once. After a failure, the next call tries again. */
export function installSearch(app: App, store: AppStore): Promise<void> {
  const installation = installations.get(app) ?? loadSearchPlugin(app, store)
  installations.set(app, installation)
  installation.catch(() => installations.delete(app))
  return installation
}
