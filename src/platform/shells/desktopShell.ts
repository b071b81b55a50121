export interface ShellWindow {
  close(): void
  on(event: 'will-navigate' | 'did-get-redirect-request', listener: (url: string) => void): void
}

type Listener = (...values: unknown[]) => void

/** The functions that the desktop application adds to `window` before the page loads. Their names must not change. */
export interface DesktopBridge {
  send(channel: string): void
  on(channel: string, listener: Listener): void
  once(channel: string, listener: Listener): void
  removeListener(channel: string, listener: Listener): void
  removeAllListeners(channel: string): void
  /** Opens a URL in the default browser of the system. */
  openExternal(url: string): Promise<void>
  openWindow(url: string, options: { width?: number; height?: number }): ShellWindow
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

/** The desktop application that contains the page. In a browser, all functions except `isPresent` throw an error. */
export const desktopShell: DesktopBridge & { isPresent(): boolean } = {
  isPresent: () => window.desktopBridge !== undefined,
  send: (channel) => getBridge().send(channel),
  on: (channel, listener) => getBridge().on(channel, listener),
  once: (channel, listener) => getBridge().once(channel, listener),
  removeListener: (channel, listener) => getBridge().removeListener(channel, listener),
  removeAllListeners: (channel) => getBridge().removeAllListeners(channel),
  openExternal: async (url) => getBridge().openExternal(url),
  openWindow: (url, options) => getBridge().openWindow(url, options),
}
