import { SessionStorageJson } from '@/core/storage/SessionStorageJson'

const STORAGE_KEY = 'reloadsAfterErrors'
const MAX_RELOADS = 3
const PERIOD_MS = 60_000

/**
 * Returns whether the page may be reloaded after an error, and counts the reload if so. After too many reloads, returns
 * false, because the error would probably happen again.
 */
export function reserveReload(now = Date.now()): boolean {
  const reloads = SessionStorageJson.get<number[]>(STORAGE_KEY) ?? []
  const recent = reloads.filter((time) => now - time < PERIOD_MS)
  if (recent.length >= MAX_RELOADS) return false
  try {
    SessionStorageJson.set(STORAGE_KEY, [...recent, now])
    return true
  } catch {
    // The storage is full. Without a count, the page could be reloaded forever.
    return false
  }
}
