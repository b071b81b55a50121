/** The minimum time between two complete pushes, in ms. */
const PAUSE = 60_000
/** In ms. The reading progress is saved in several documents, one after another. They should be sent together. */
const GATHERING_TIME = 500

/**
 * Returns a function that must be called for each change. It makes `pushAll` run soon, but at most once a minute, and
 * only after the previous call has ended. When the page is hidden, `pushAll` runs immediately, because the user may
 * continue on another device.
 */
export function scheduleCompletePushes(pushAll: () => Promise<void>, signal: AbortSignal): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isPushing = false
  /** Whether there are changes that the last `pushAll` may have missed. */
  let isNeeded = false
  let earliestTime = 0

  const push = async (): Promise<void> => {
    stopTimer()
    isNeeded = false
    isPushing = true
    earliestTime = Date.now() + PAUSE
    await pushAll()
    isPushing = false
    if (isNeeded) schedule()
  }

  const stopTimer = (): void => {
    clearTimeout(timer)
    timer = undefined
  }

  const schedule = (): void => {
    isNeeded = true
    if (isPushing || timer || signal.aborted) return
    timer = setTimeout(() => void push(), Math.max(earliestTime - Date.now(), GATHERING_TIME))
  }

  const handleVisibility = (): void => {
    if (!document.hidden) return
    // Changes that are saved in the next moment do not wait for a minute either.
    earliestTime = 0
    if (timer) void push()
  }

  document.addEventListener('visibilitychange', handleVisibility, { signal })
  signal.addEventListener('abort', stopTimer)
  return schedule
}
