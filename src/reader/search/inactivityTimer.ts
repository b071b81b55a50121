const MAX_INACTIVITY_MS = 900_000

let timer: ReturnType<typeof setTimeout> | undefined

/**
 * Closes the search in a book when the user has not moved to another passage for 15 minutes. Shared by all search bars.
 */
export const inactivityTimer = {
  restart(closeSearch: () => void): void {
    clearTimeout(timer)
    timer = setTimeout(closeSearch, MAX_INACTIVITY_MS)
  },
  cancel: (): void => clearTimeout(timer),
}
