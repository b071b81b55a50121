import { vi } from 'vitest'
import type { DesktopBridge } from '@/platform/shells/desktopShell'

/** Creates a fake of the desktop application. It records calls, and `fire` calls the listener of a channel. */
export function createDesktopBridgeForTest() {
  const listeners = new Map<string, () => void>()
  const listen = (channel: string, listener: () => void): void => void listeners.set(channel, listener)
  return {
    send: vi.fn(),
    on: listen,
    once: listen,
    removeListener: (channel: string): void => void listeners.delete(channel),
    removeAllListeners: (channel: string): void => void listeners.delete(channel),
    openExternal: vi.fn(),
    openWindow: vi.fn(),
    fire: (channel: string): void => listeners.get(channel)?.(),
  } satisfies DesktopBridge & { fire(channel: string): void }
}
