import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

let count = 0

/** Until the network is back, but not longer than so many ms. */
export const waitUntilOnline = (patience: number): Promise<void> =>
  new Promise((resolve) => {
    const id = `awaitNetwork-${count++}`
    const end = (): void => {
      clearTimeout(timer)
      OnlineStatusMonitor.unregister(id)
      resolve()
    }
    const timer = setTimeout(end, patience)
    OnlineStatusMonitor.register({ id, notifyFn: (isOnline) => isOnline && end() })
  })
