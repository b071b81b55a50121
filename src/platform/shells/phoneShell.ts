import { getLogger } from '@/core/logging/Logger'
import type { DeviceFiles } from '@/platform/DeviceFiles'

const logger = getLogger('phoneShell')

/**
 * The functions that the phone package adds to `window` before the application starts. Older packages lack the optional
 * ones. The names must not change, because the package is built separately.
 */
export interface PhoneBridge {
  /** "Android" or "iOS". */
  platform: string
  /** Makes taps cause clicks immediately, without the usual delay of a web view. */
  attachTouchShim(element: HTMLElement): void
  hideSplashScreen(): void
  /** With `isOn`, the screen stays on even if the user does not touch it. */
  keepAwake?(isOn: boolean): void
  copyText?(text: string): void
  /** Opens a URL in a browser inside the application. */
  openBrowser?: typeof window.open
  /** Like `openBrowser`, but calls `onLoaded` with the URL of each page that is loaded. */
  openPage?(url: string, onLoaded: (url: string) => void): { close(): void }
  /** Whether the other application is installed and accepts the message. */
  canShareThrough?(application: string, text: string, link: string): Promise<boolean>
  shareThrough?(application: string, text: string, link: string): Promise<void>
  /** Lets the user choose an application. */
  openShareSheet?(text: string, link: string): Promise<void>
  /** With `isOn`, the page can be scrolled while the keyboard is open. */
  setKeyboardScrolling?(isOn: boolean): void
  /** The sign-in functions reject with the error code of the provider. */
  signInWithGoogle?(options: object): Promise<{ accessToken: string }>
  signInWithFacebook?(permissions: string[]): Promise<{ authResponse: { accessToken: string } }>
  signInWithApple?(options: { requestedScopes: number[] }): Promise<{
    identityToken: string
    fullName?: { givenName?: string; familyName?: string }
  }>
  /** The file storage of the phone. Without it, files are stored in the web view. */
  files?: DeviceFiles
}

export type PhoneEvent = 'pause' | 'resume' | 'backbutton' | 'headsetAdded' | 'headsetRemoved'

declare global {
  interface Window {
    phoneBridge?: PhoneBridge
  }
}

/** The phone application that contains the page. In a browser, its functions do nothing. */
export const phoneShell = {
  isPresent: (): boolean => window.phoneBridge !== undefined,
  getPlatform: (): string => window.phoneBridge?.platform ?? '',
  hideSplashScreen: (): void => window.phoneBridge?.hideSplashScreen(),
  /** Returns false if the phone package cannot copy text. */
  copyText(text: string): boolean {
    const copy = window.phoneBridge?.copyText
    copy?.(text)
    return copy !== undefined
  },
  signInWithGoogle: () => window.phoneBridge?.signInWithGoogle?.({}),
  signInWithFacebook: () => window.phoneBridge?.signInWithFacebook?.(['public_profile']),
  /** Requests the name (0) and the email address (1) of the user. */
  signInWithApple: () => window.phoneBridge?.signInWithApple?.({ requestedScopes: [0, 1] }),
  getFiles: (): DeviceFiles | undefined => window.phoneBridge?.files,

  /** Makes `window.open` open pages in a browser inside the application. */
  replaceWindowOpen(): void {
    const open = window.phoneBridge?.openBrowser
    if (open) window.open = open
  },
  /**
   * Opens a page in a browser inside the application, and closes it when it has loaded a URL that contains `closeUrl`.
   * Returns false if the phone package cannot do this.
   */
  openPageAndCloseAt(url: string, closeUrl: string): boolean {
    const page = window.phoneBridge?.openPage?.(url, (loadedUrl) => {
      if (closeUrl && loadedUrl.includes(closeUrl)) page?.close()
    })
    return page !== undefined
  },
  /** Shares a message through the named application. If that is not possible, the user can choose another one. */
  async share(application: string, text: string, link: string): Promise<void> {
    const bridge = window.phoneBridge
    const canShare = await bridge?.canShareThrough?.(application, text, link).catch((error: unknown) => {
      logger.warn(`The check whether ${application} accepts the message has failed:`, error)
      return false
    })
    if (canShare) await bridge?.shareThrough?.(application, text, link)
    else await bridge?.openShareSheet?.(text, link)
  },
  setKeyboardScrolling: (isOn: boolean): void => window.phoneBridge?.setKeyboardScrolling?.(isOn),

  /** Returns a function that removes the listener. */
  on(event: PhoneEvent, listener: () => void): () => void {
    document.addEventListener(event, listener)
    return () => document.removeEventListener(event, listener)
  },

  /**
   * Calls `start` when the functions of the phone can be used, even if they were ready before. In a browser, calls it
   * immediately.
   */
  whenReady(start: () => void): void {
    const bridge = window.phoneBridge
    if (!bridge) {
      start()
      return
    }
    const startOnPhone = (): void => {
      start()
      if (bridge.platform === 'iOS') bridge.attachTouchShim(document.body)
    }
    // If the event has already fired, the phone package calls the listener immediately.
    document.addEventListener('deviceready', startOnPhone, { once: true })
  },
}
