const INACTIVITY = 900_000

let timer: ReturnType<typeof setTimeout> | undefined

/** Ends a search that nobody steps through any more; there is one for all bars. */
export const inactivityTimer = {
  restart(end: () => void): void {
    clearTimeout(timer)
    timer = setTimeout(end, INACTIVITY)
  },
  cancel: (): void => clearTimeout(timer),
}
