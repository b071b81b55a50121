import type { ReadStore } from '@/core/store'
import { serviceWorker } from '@/platform/serviceWorker'

const imageOrFont = /\.(svg|png|webp|woff2?|ttf|otf)$/

/** Returns the URLs of the images and fonts that the page has loaded. */
const listLoadedFiles = (): string[] =>
  performance
    .getEntriesByType('resource')
    .map(({ name }) => name)
    .filter((url) => imageOrFont.test(url))

/**
 * Installs the service worker after `ready`, so that the application also starts offline. The phone and desktop
 * applications do not need it, because they contain all files.
 */
export function registerServiceWorker(store: ReadStore, ready: Promise<unknown>): void {
  const isWebPage = !store.getters['ContextStore/isNative'] && !store.getters['ContextStore/inIframe']
  if (!import.meta.env.PROD || !isWebPage) return
  // On the first visit, the worker takes control only after the page has loaded its files, so it must cache them now.
  serviceWorker.onControllerChange(() =>
    serviceWorker.post({ type: 'KEEP_FILES', payload: { addresses: listLoadedFiles() } }),
  )
  serviceWorker.register('./serviceWorker.js', ready)
}
