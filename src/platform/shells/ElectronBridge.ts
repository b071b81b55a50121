import { getLogger } from '@/core/logging/Logger'
import { safeLink } from '@/core/SafeMarkup'
import { desktopShell, type ShellWindow } from '@/platform/shells/desktopShell'

const logger = getLogger('ElectronBridge')

/**
 * Returns the URL if it is a safe link, else undefined. For other URLs, the system could start programs or open files.
 */
function toSafeLink(url: string): string | undefined {
  const link = safeLink(url)
  if (link === undefined) logger.warn('A URL was not opened, because it is not a safe link')
  return link
}

/**
 * Functions of the desktop application. Unlike those of `desktopShell`, they check URLs before they open them. In a
 * browser, they throw an error.
 */
export const ElectronBridge = {
  sendMessage: (channel: string): void => desktopShell.send(channel),

  /** Opens a link in the default browser of the system. */
  async openExternal(url: string): Promise<void> {
    const link = toSafeLink(url)
    if (link !== undefined) await desktopShell.openExternal(link)
  },

  openExternalPopup(url: string, options: { width: number; height: number }): ShellWindow | undefined {
    const link = toSafeLink(url)
    return link === undefined ? undefined : desktopShell.openWindow(link, options)
  },

  /** Calls the listener with each URL that the window opens or to which it is redirected. */
  attachRedirectListener(shellWindow: ShellWindow, listener: (url: string) => void): void {
    shellWindow.on('will-navigate', listener)
    shellWindow.on('did-get-redirect-request', listener)
  },

  checkForUpdates: (): void => desktopShell.send('check-for-updates'),
  provokeUpdate: (): void => desktopShell.send('do-update'),
}
