import { getLogger } from '@/core/logging/Logger'

/** The messages that the page can send to the service worker. */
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

/** Resolves when the worker has cached all its files or has failed. Returns whether it should be installed again. */
async function installWorker(script: string): Promise<boolean> {
  try {
    const registration = await getContainer()?.register(script)
    const worker = registration?.active ? undefined : (registration?.installing ?? registration?.waiting)
    if (!worker) return false
    await new Promise<void>((resolve) => {
      const checkState = (): void => {
        if (['activated', 'redundant'].includes(worker.state)) resolve()
      }
      worker.addEventListener('statechange', checkState)
      checkState()
    })
    return worker.state === 'redundant'
  } catch (error) {
    logger.error(`The service worker was not registered: ${error}`)
    return true
  }
}

let scriptToInstall = ''
/** Resolves to true if the installation has failed and should be repeated. */
let installation = Promise.resolve(false)

/**
 * The service worker, which lets the application start offline. It does not exist on http pages and in some private
 * windows. All functions then do nothing.
 */
export const serviceWorker = {
  /** Installs the worker after `ready`, so that its files don't take bandwidth from the first page. */
  register(script: string, ready: Promise<unknown>): void {
    scriptToInstall = script
    installation = ready.then(() => installWorker(script))
  },
  /** Resolves when the application can start offline, or when no worker can be installed. */
  async whenInstalled(): Promise<void> {
    const lastInstallation = installation
    if (!(await lastInstallation)) return
    // Loading one of the files can have failed, so this tries once more, unless another caller already does.
    if (installation === lastInstallation) installation = installWorker(scriptToInstall)
    await installation
  },
  /** Does nothing until a worker controls the page. */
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
