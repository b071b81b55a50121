const STORAGE_KEY = 'reloadsAfterErrors'
const MAX_RELOADS = 3
const PERIOD = 60_000

let reloadsInMemory: number[] = []

function read(): number[] {
  try {
    return JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '[]')
  } catch {
    return reloadsInMemory
  }
}

function write(reloads: number[]): void {
  reloadsInMemory = reloads
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(reloads))
  } catch {
    // Blocked storage: the count lives as long as the page.
  }
}

/** False when the page has failed so often that another reload would only repeat it. */
export function noteReloadAfterError(now = Date.now()): boolean {
  const recent = read().filter((time) => now - time < PERIOD)
  if (recent.length >= MAX_RELOADS) return false
  write([...recent, now])
  return true
}
