export interface ShellWindow {
  close(): void
  on(event: 'will-navigate' | 'did-get-redirect-request', listener: (address: string) => void): void
}

type Listener = (...values: unknown[]) => void

/** What the desktop application puts on the window before the page loads. */
export interface DesktopBridge {
  send(channel: string): void
  on(channel: string, listener: Listener): void
  once(channel: string, listener: Listener): void
  removeListener(channel: string, listener: Listener): void
  removeAllListeners(channel: string): void
  /** In the system's browser. */
  openExternal(address: string): Promise<void>
  openWindow(address: string, options: { width?: number; height?: number }): ShellWindow
}

declare global {
  interface Window {
    desktopBridge?: DesktopBridge
  }
}

function getBridge(): DesktopBridge {
  if (!window.desktopBridge) throw new Error('The page does not run in the desktop shell')
  return window.desktopBridge
}

/** The desktop application around the page; a browser has none, and there every operation fails. */
export const desktopShell: DesktopBridge & { isPresent(): boolean } = {
  isPresent: () => window.desktopBridge !== undefined,
  send: (channel) => getBridge().send(channel),
  on: (channel, listener) => getBridge().on(channel, listener),
  once: (channel, listener) => getBridge().once(channel, listener),
  removeListener: (channel, listener) => getBridge().removeListener(channel, listener),
  removeAllListeners: (channel) => getBridge().removeAllListeners(channel),
  openExternal: async (address) => getBridge().openExternal(address),
  openWindow: (address, options) => getBridge().openWindow(address, options),
}
