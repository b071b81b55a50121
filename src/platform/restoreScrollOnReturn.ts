/**
 * Scrolls to where the user was when they return with "Back". Safari shows the top of the page instead, because the
 * router has switched off the browser's own restoration of the position.
 */
export function restoreScrollOnReturn(): void {
  let top = 0
  window.addEventListener('pagehide', () => (top = window.scrollY))
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) window.scrollTo({ top, behavior: 'instant' })
  })
}
