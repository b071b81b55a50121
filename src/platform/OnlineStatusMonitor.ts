export interface OnlineListener {
  id: string
  notifyFn: (isOnline: boolean) => void
}

let isOnline = navigator.onLine
let listeners: OnlineListener[] = []

/** Calls all listeners, even if the status is the same as before. */
function setOnlineStatus(value: boolean): void {
  isOnline = value
  listeners.forEach(({ notifyFn }) => notifyFn(value))
}

const setOnline = (): void => setOnlineStatus(true)
const setOffline = (): void => setOnlineStatus(false)

/**
 * Knows whether the application is online. The browser reports changes, but it does not notice every lost connection.
 * So `HttpClient` also sets the status, according to the success of its requests.
 */
export const OnlineStatusMonitor = {
  startListen(): void {
    window.addEventListener('online', setOnline)
    window.addEventListener('offline', setOffline)
  },
  stopListen(): void {
    window.removeEventListener('online', setOnline)
    window.removeEventListener('offline', setOffline)
  },
  /** Does nothing if a listener with this id is registered already. */
  register(listener: OnlineListener): void {
    if (!listeners.some(({ id }) => id === listener.id)) listeners.push(listener)
  },
  unregister(id: string): void {
    listeners = listeners.filter((listener) => listener.id !== id)
  },
  checkIsOnline: (): boolean => isOnline,
  setOnline,
  setOffline,
  forceUpdateOnlineStatus: (): void => setOnlineStatus(navigator.onLine),
}
