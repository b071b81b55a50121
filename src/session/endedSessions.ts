import { isNetworkError } from '@/core/isNetworkError'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const KEY = 'endedSessions'

const loadSessionIds = (): string[] => LocalStorageJson.get<string[]>(KEY) ?? []

function saveSessionIds(ids: string[]): void {
  if (ids.length) LocalStorageJson.set(KEY, ids)
  else localStorage.removeItem(KEY)
}

async function endSessionsOnServer(): Promise<void> {
  for (const SID of loadSessionIds()) {
    try {
      await RestClient.restRequest('delete', 'Session', '', { SID })
    } catch (error) {
      // After any other error, the session has already ended on the server, and its id can be removed.
      if (isNetworkError(error)) return
    }
    saveSessionIds(loadSessionIds().filter((id) => id !== SID))
  }
}

/**
 * Sessions that have ended on this device, but not yet on the server. Storing their ids is safe, because a session can
 * only be used with its run id, which is not stored here.
 */
export const endedSessions = {
  KEY,
  add: (id: string): void => saveSessionIds([...loadSessionIds(), id]),
  /** Ends the sessions on the server now, and again each time the device is online again. */
  endWhenOnline(): void {
    OnlineStatusMonitor.register({
      id: KEY,
      notifyFn(isOnline) {
        if (isOnline) void endSessionsOnServer()
      },
    })
    void endSessionsOnServer()
  },
}
