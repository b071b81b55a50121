import { getLogger } from '@/core/logging/Logger'
import { safeLink } from '@/core/SafeMarkup'
import { desktopShell, type ShellWindow } from '@/platform/shells/desktopShell'

const logger = getLogger('ElectronBridge')

/** The system would also start programs and open files, so only links get through. */
function checkAddress(address: string): string | undefined {
  const link = safeLink(address)
  if (link === undefined) logger.warn('An address that is no link was not opened')
  return link
}

/** What the application asks of the desktop shell; outside of it every operation fails. */
export const ElectronBridge = {
  sendMessage: (channel: string): void => desktopShell.send(channel),

  async openExternal(address: string): Promise<void> {
    const link = checkAddress(address)
    if (link !== undefined) await desktopShell.openExternal(link)
  },

  openExternalPopup(address: string, options: { width: number; height: number }): ShellWindow | undefined {
    const link = checkAddress(address)
    return link === undefined ? undefined : desktopShell.openWindow(link, options)
  },

  /** Tells each address that the window is about to open or is sent on to. */
  attachRedirectListener(shellWindow: ShellWindow, listener: (address: string) => void): void {
    shellWindow.on('will-navigate', listener)
    shellWindow.on('did-get-redirect-request', listener)
  },

  checkForUpdates: (): void => desktopShell.send('check-for-updates'),
  provokeUpdate: (): void => desktopShell.send('do-update'),
}
