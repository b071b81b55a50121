/**
 * Loads the images again that were still loading when the user left the page. Safari cancels them and, when the user
 * returns with "Back", shows them as broken.
 */
export function reloadImagesOnReturn(): void {
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return
    for (const image of document.images) {
      const url = image.getAttribute('src')
      const isBroken = image.complete && !image.naturalWidth
      if (url && isBroken) image.src = url
    }
  })
}
