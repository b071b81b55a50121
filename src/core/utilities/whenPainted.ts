/** In ms. What nobody sees is not painted. */
const LIMIT = 100

/** Resolves when the page, as it is now, stands on the screen. */
export const whenPainted = (): Promise<void> =>
  new Promise((resolve) => {
    const limit = setTimeout(resolve, LIMIT)
    requestAnimationFrame(() => {
      clearTimeout(limit)
      setTimeout(resolve)
    })
  })
