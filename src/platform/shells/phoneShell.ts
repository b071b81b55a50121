import { getLogger } from '@/core/logging/Logger'
import type { DeviceFiles } from '@/platform/DeviceFiles'

const logger = getLogger('phoneShell')

/** What the script of the phone package puts on the window before the application's own scripts run. */
export interface PhoneBridge {
  /** "Android" or "iOS". */
  platform: string
  /** Turns taps into clicks without the delay of the web view. */
  attachTouchShim(element: HTMLElement): void
  hideSplashScreen(): void
  /** Whether the screen stays on while nobody touches it. */
  keepAwake?(isOn: boolean): void
  copyText?(text: string): void
  /** The browser inside the application, with the arguments of `window.open`. */
  openBrowser?: typeof window.open
  /** The same browser, telling the address of each page that has loaded in it. */
  openPage?(address: string, onLoaded: (address: string) => void): { close(): void }
  /** Whether another application is there and takes a message. */
  canShareThrough?(application: string, text: string, link: string): Promise<boolean>
  shareThrough?(application: string, text: string, link: string): Promise<void>
  /** Lets the reader choose among all applications. */
  openShareSheet?(text: string, link: string): Promise<void>
  /** Whether the page still scrolls while the keyboard is open. */
  setKeyboardScrolling?(isOn: boolean): void
  /** The sign-ins of the phone; they fail with the provider's own code. */
  signInWithGoogle?(options: object): Promise<{ accessToken: string }>
  signInWithFacebook?(permissions: string[]): Promise<{ authResponse: { accessToken: string } }>
  signInWithApple?(options: { requestedScopes: number[] }): Promise<{
    identityToken: string
    fullName?: { givenName?: string; familyName?: string }
  }>
  /** The store of the phone; older packages leave the files to the web view. */
  files?: DeviceFiles
}

export type PhoneEvent = 'pause' | 'resume' | 'backbutton' | 'headsetAdded' | 'headsetRemoved'

declare global {
  interface Window {
    phoneBridge?: PhoneBridge
  }
}

/** The phone application around the page; a browser has none. */
export const phoneShell = {
  isPresent: (): boolean => window.phoneBridge !== undefined,
  getPlatform: (): string => window.phoneBridge?.platform ?? '',
  hideSplashScreen: (): void => window.phoneBridge?.hideSplashScreen(),
  /** Whether the phone's clipboard has taken the text. */
  copyText(text: string): boolean {
    const copy = window.phoneBridge?.copyText
    copy?.(text)
    return copy !== undefined
  },
  signInWithGoogle: () => window.phoneBridge?.signInWithGoogle?.({}),
  signInWithFacebook: () => window.phoneBridge?.signInWithFacebook?.(['public_profile']),
  /** With name and address. */
  signInWithApple: () => window.phoneBridge?.signInWithApple?.({ requestedScopes: [0, 1] }),
  getFiles: (): DeviceFiles | undefined => window.phoneBridge?.files,

  /** From now on other pages open inside the application. */
  openWindowsInApp(): void {
    const open = window.phoneBridge?.openBrowser
    if (open) window.open = open
  },
  /** Whether the page opens in a browser that closes by itself at the given address. */
  openPageUntil(address: string, closeAddress: string): boolean {
    const page = window.phoneBridge?.openPage?.(address, (loaded) => {
      if (closeAddress && loaded.includes(closeAddress)) page?.close()
    })
    return page !== undefined
  },
  /** Through the named application; through one that the reader chooses where that does not take it. */
  async share(application: string, text: string, link: string): Promise<void> {
    const bridge = window.phoneBridge
    const isTaken = await bridge?.canShareThrough?.(application, text, link).catch((error: unknown) => {
      logger.warn(`Nobody knows whether ${application} takes a message:`, error)
      return false
    })
    if (isTaken) await bridge?.shareThrough?.(application, text, link)
    else await bridge?.openShareSheet?.(text, link)
  },
  setKeyboardScrolling: (isOn: boolean): void => window.phoneBridge?.setKeyboardScrolling?.(isOn),

  /** Gives back what ends the listening. */
  on(event: PhoneEvent, listener: () => void): () => void {
    document.addEventListener(event, listener)
    return () => document.removeEventListener(event, listener)
  },

  /** In a browser at once; on the phone when its facilities can be used, also if that was before the call. */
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
    document.addEventListener('deviceready', startOnPhone, { once: true })
  },
}
