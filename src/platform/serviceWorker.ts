import { getLogger } from '@/core/logging/Logger'

/** What the page asks of the service worker that controls it. */
export type WorkerMessage =
  | { type: 'CACHE_URLS'; payload: { urlsToCache: string[] } }
  | { type: 'KEEP_FILES'; payload: { addresses: string[] } }
  | { type: 'REMOVE_CACHE_STORAGE_BY_CACHE_NAME'; payload: { cacheName: string } }

const logger = getLogger('serviceWorker')

function getContainer(): ServiceWorkerContainer | undefined {
  try {
    return navigator.serviceWorker
  } catch (error) {
    logger.error(`Check service worker support failed with error: ${error}`)
    return undefined
  }
}

/** The worker between page and network; plain http pages and some private windows have none. */
export const serviceWorker = {
  async register(script: string): Promise<void> {
    try {
      await getContainer()?.register(script)
    } catch (error) {
      logger.error(`The service worker was not registered: ${error}`)
    }
  },
  /** Does nothing while no worker controls the page. */
  post(message: WorkerMessage): void {
    try {
      getContainer()?.controller?.postMessage(message)
    } catch (error) {
      logger.error(`Send message to service worker failed with error: ${error}`)
    }
  },
  onControllerChange(listener: () => void): void {
    getContainer()?.addEventListener('controllerchange', listener)
  },
}
