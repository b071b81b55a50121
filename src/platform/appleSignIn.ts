import { loadScript } from '@/platform/loadScript'

export interface AppleSignInOptions {
  clientId: string
  scope: string
  redirectURI: string
  state: string
  usePopup: boolean
}

interface AppleResponse {
  authorization: { id_token: string; state: string }
  /** The user's name. Apple sends it only when the user signs in for the first time. */
  user?: { name?: { firstName?: string; lastName?: string } }
}

declare global {
  interface Window {
    AppleID?: { auth: { init(options: AppleSignInOptions): void; signIn(): Promise<AppleResponse> } }
  }
}

const SCRIPT_URL = 'https://appleid.cdn-apple.com/appleauth/static/jsapi/appleid/1/en_US/appleid.auth.js'

export const appleSignIn = {
  load: (): Promise<void> => loadScript(SCRIPT_URL),
  initialise(options: AppleSignInOptions): void {
    if (!window.AppleID) throw new Error("Apple's sign-in script is not loaded")
    window.AppleID.auth.init(options)
  },
  async signIn(): Promise<AppleResponse> {
    if (!window.AppleID) throw new Error("Apple's sign-in script is not loaded")
    return window.AppleID.auth.signIn()
  },
}
