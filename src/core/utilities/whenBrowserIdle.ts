/** Resolves when the page has nothing to compute. */
export const whenBrowserIdle = (): Promise<void> =>
  new Promise((resolve) => {
    // Not every browser tells.
    if ('requestIdleCallback' in window) requestIdleCallback(() => resolve(), { timeout: 2000 })
    else setTimeout(resolve, 200)
  })
