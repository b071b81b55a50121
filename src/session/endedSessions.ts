import { isNetworkError } from '@/core/isNetworkError'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const KEY = 'endedSessions'

const read = (): string[] => LocalStorageJson.get<string[]>(KEY) ?? []

function write(ids: string[]): void {
  if (ids.length) LocalStorageJson.set(KEY, ids)
  else localStorage.removeItem(KEY)
}

async function tellServer(): Promise<void> {
  for (const SID of read()) {
    try {
      await RestClient.restRequest('delete', 'Session', '', { SID })
    } catch (error) {
      // One that the server refuses to end has ended there already.
      if (isNetworkError(error)) return
    }
    write(read().filter((id) => id !== SID))
  }
}

/** Whose end the server could not be told yet. Their ids open nothing. */
export const endedSessions = {
  KEY,
  add: (id: string): void => write([...read(), id]),
  /** From now on the server hears of them with the next connection. */
  startReporting(): void {
    OnlineStatusMonitor.register({ id: KEY, notifyFn: (isOnline) => isOnline && void tellServer() })
    void tellServer()
  },
}
