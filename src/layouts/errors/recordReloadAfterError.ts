import { SessionStorageJson } from '@/core/storage/SessionStorageJson'

const STORAGE_KEY = 'reloadsAfterErrors'
const MAX_RELOADS = 3
const PERIOD = 60_000

/** False when the page has failed so often that another reload would only repeat it. */
export function recordReloadAfterError(now = Date.now()): boolean {
  const reloads = SessionStorageJson.get<number[]>(STORAGE_KEY) ?? []
  const recent = reloads.filter((time) => now - time < PERIOD)
  if (recent.length >= MAX_RELOADS) return false
  try {
    SessionStorageJson.set(STORAGE_KEY, [...recent, now])
    return true
  } catch {
    // What a full storage does not count would never end.
    return false
  }
}
