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

/** Ends when the worker holds all of its files, or has given up; gives whether another try could help. */
async function install(script: string): Promise<boolean> {
  try {
    const registration = await getContainer()?.register(script)
    const worker = registration?.active ? undefined : (registration?.installing ?? registration?.waiting)
    if (!worker) return false
    await new Promise<void>((resolve) => {
      const listen = (): void => {
        if (['activated', 'redundant'].includes(worker.state)) resolve()
      }
      worker.addEventListener('statechange', listen)
      listen()
    })
    return worker.state === 'redundant'
  } catch (error) {
    logger.error(`The service worker was not registered: ${error}`)
    return true
  }
}

let scriptToInstall = ''
let installation = Promise.resolve(false)

/** The worker between page and network; plain http pages and some private windows have none. */
export const serviceWorker = {
  /** Not before it is due: the line belongs to the page. */
  register(script: string, due: Promise<unknown>): void {
    scriptToInstall = script
    installation = due.then(() => install(script))
  },
  /** Whoever closes the tab then can open the application without a network; where no worker comes, at once. */
  async whenInstalled(): Promise<void> {
    const last = installation
    if (!(await last)) return
    // One of its files may have been lost on the way.
    if (installation === last) installation = install(scriptToInstall)
    await installation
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
