/** The browser never paints a hidden page, so the waiting ends after this time. */
const MAX_WAIT_MS = 100

/** Resolves when the browser has painted the current state of the page. */
export const whenPainted = (): Promise<void> =>
  new Promise((resolve) => {
    const timeout = setTimeout(resolve, MAX_WAIT_MS)
    requestAnimationFrame(() => {
      clearTimeout(timeout)
      setTimeout(resolve)
    })
  })
