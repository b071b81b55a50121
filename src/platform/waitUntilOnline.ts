import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

/** Makes the ids of the listeners unique. */
let nextId = 0

/** Resolves when the application is online again, or after `maxWaitMs`. */
export const waitUntilOnline = (maxWaitMs: number): Promise<void> =>
  new Promise((resolve) => {
    const id = `waitUntilOnline-${nextId++}`
    const endWaiting = (): void => {
      clearTimeout(timer)
      OnlineStatusMonitor.unregister(id)
      resolve()
    }
    const timer = setTimeout(endWaiting, maxWaitMs)
    OnlineStatusMonitor.register({ id, notifyFn: (isOnline) => isOnline && endWaiting() })
  })
