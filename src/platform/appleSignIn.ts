import { loadScript } from '@/platform/loadScript'

export interface AppleSignInOptions {
  clientId: string
  scope: string
  redirectURI: string
  state: string
  usePopup: boolean
}

declare global {
  interface Window {
    AppleID?: { auth: { init(options: AppleSignInOptions): void } }
  }
}

const SCRIPT = 'https://appleid.cdn-apple.com/appleauth/static/jsapi/appleid/1/en_US/appleid.auth.js'

export const appleSignIn = {
  load: (): Promise<void> => loadScript(SCRIPT),
  initialise(options: AppleSignInOptions): void {
    if (!window.AppleID) throw new Error("Apple's sign-in is missing")
    window.AppleID.auth.init(options)
  },
}
