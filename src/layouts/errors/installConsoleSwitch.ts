const STORAGE_KEY = 'showLogs'
const METHODS = ['log', 'warn', 'error', 'info'] as const

declare global {
  interface Window {
    hideConsoleLogs?: () => void
    showConsoleLogs?: () => void
  }
}

function storeChoice(isShown: boolean): void {
  try {
    localStorage.setItem(STORAGE_KEY, String(isShown))
  } catch {
    // Full storage: the choice holds until the page is left.
  }
}

const preventReport = (event: Event): void => event.preventDefault()

/** Silences the console, unless whoever looks for a fault has asked for it. */
export function installConsoleSwitch(): void {
  const original = Object.fromEntries(METHODS.map((method) => [method, console[method]]))
  const silent = Object.fromEntries(METHODS.map((method) => [method, () => {}]))

  function switchConsole(isShown: boolean): void {
    storeChoice(isShown)
    Object.assign(console, isShown ? original : silent)
    window.onerror = () => !isShown
    window.onunhandledrejection = () => !isShown
    if (isShown) window.removeEventListener('unhandledrejection', preventReport)
    else window.addEventListener('unhandledrejection', preventReport)
  }

  window.hideConsoleLogs = () => switchConsole(false)
  window.showConsoleLogs = () => switchConsole(true)
  switchConsole(localStorage.getItem(STORAGE_KEY) === 'true')
}
