import type { ReadStore } from '@/core/store'
import { serviceWorker } from '@/platform/serviceWorker'

const picturesAndFonts = /\.(svg|png|webp|woff2?|ttf|otf)$/

const findUsedFiles = (): string[] =>
  performance
    .getEntriesByType('resource')
    .map(({ name }) => name)
    .filter((address) => picturesAndFonts.test(address))

/** On the web a worker keeps the application on the device, when that is due; the shells bring their own files. */
export function registerServiceWorker(store: ReadStore, due: Promise<unknown>): void {
  const isWebPage = !store.getters['ContextStore/isNative'] && !store.getters['ContextStore/inIframe']
  if (!import.meta.env.PROD || !isWebPage) return
  // Heard once, on the first visit: later pages have the worker from the beginning.
  serviceWorker.onControllerChange(() =>
    serviceWorker.post({ type: 'KEEP_FILES', payload: { addresses: findUsedFiles() } }),
  )
  serviceWorker.register('./serviceWorker.js', due)
}
