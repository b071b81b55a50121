import { loadScript } from '@/platform/loadScript'

export interface AppleSignInOptions {
  clientId: string
  scope: string
  redirectURI: string
  state: string
  usePopup: boolean
}

interface AppleAnswer {
  authorization: { id_token: string; state: string }
  /** Only at the user's first sign-in. */
  user?: { name?: { firstName?: string; lastName?: string } }
}

declare global {
  interface Window {
    AppleID?: { auth: { init(options: AppleSignInOptions): void; signIn(): Promise<AppleAnswer> } }
  }
}

const SCRIPT = 'https://appleid.cdn-apple.com/appleauth/static/jsapi/appleid/1/en_US/appleid.auth.js'

export const appleSignIn = {
  load: (): Promise<void> => loadScript(SCRIPT),
  initialise(options: AppleSignInOptions): void {
    if (!window.AppleID) throw new Error("Apple's sign-in is missing")
    window.AppleID.auth.init(options)
  },
  async signIn(): Promise<AppleAnswer> {
    if (!window.AppleID) throw new Error("Apple's sign-in is missing")
    return window.AppleID.auth.signIn()
  },
}
