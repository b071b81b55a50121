/** Resolves when the page has shown what it was asked for and has nothing to do. */
export const whenIdle = (): Promise<void> =>
  new Promise((resolve) => {
    // Not every browser tells.
    if ('requestIdleCallback' in window) requestIdleCallback(() => resolve(), { timeout: 2000 })
    else setTimeout(resolve, 200)
  })
