export interface OnlineListener {
  id: string
  notifyFn: (isOnline: boolean) => void
}

let isOnline = navigator.onLine
let listeners: OnlineListener[] = []

/** Tells everybody, also when nothing changed. */
function update(value: boolean): void {
  isOnline = value
  listeners.forEach(({ notifyFn }) => notifyFn(value))
}

const setOnline = (): void => update(true)
const setOffline = (): void => update(false)

/** The one online flag of the application. */
export const OnlineStatusMonitor = {
  startListen(): void {
    window.addEventListener('online', setOnline)
    window.addEventListener('offline', setOffline)
  },
  stopListen(): void {
    window.removeEventListener('online', setOnline)
    window.removeEventListener('offline', setOffline)
  },
  /** The first listener of an id stays. */
  register(listener: OnlineListener): void {
    if (!listeners.some(({ id }) => id === listener.id)) listeners.push(listener)
  },
  unregister(id: string): void {
    listeners = listeners.filter((listener) => listener.id !== id)
  },
  checkIsOnline: (): boolean => isOnline,
  setOnline,
  setOffline,
  forceUpdateOnlineStatus: (): void => update(navigator.onLine),
}
