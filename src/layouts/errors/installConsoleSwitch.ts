const STORAGE_KEY = 'showLogs'
const METHODS = ['log', 'warn', 'error', 'info'] as const

declare global {
  interface Window {
    hideConsoleLogs?: () => void
    showConsoleLogs?: () => void
  }
}

function saveSetting(isShown: boolean): void {
  try {
    localStorage.setItem(STORAGE_KEY, String(isShown))
  } catch {
    // The storage is full. The setting applies until the page closes.
  }
}

/** Stops the browser from reporting an unhandled rejection in the console. */
const preventErrorMessage = (event: Event): void => event.preventDefault()

/**
 * Hides the output of the console and the browser's reports of errors. To see them, call `showConsoleLogs()` in the
 * console. The choice is stored for the next start.
 */
export function installConsoleSwitch(): void {
  const original = Object.fromEntries(METHODS.map((method) => [method, console[method]]))
  const silenced = Object.fromEntries(METHODS.map((method) => [method, () => {}]))

  function setConsoleShown(isShown: boolean): void {
    saveSetting(isShown)
    Object.assign(console, isShown ? original : silenced)
    // The browser does not report an error if this handler returns true.
    window.onerror = () => !isShown
    if (isShown) window.removeEventListener('unhandledrejection', preventErrorMessage)
    else window.addEventListener('unhandledrejection', preventErrorMessage)
  }

  window.hideConsoleLogs = () => setConsoleShown(false)
  window.showConsoleLogs = () => setConsoleShown(true)
  setConsoleShown(localStorage.getItem(STORAGE_KEY) === 'true')
}
