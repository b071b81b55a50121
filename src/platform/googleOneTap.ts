import { loadScript } from '@/platform/loadScript'

interface GoogleSignInApi {
  initialize(options: {
    client_id: string
    cancel_on_tap_outside: boolean
    callback: (response: { credential: string }) => void
  }): void
  prompt(): void
}

declare global {
  interface Window {
    google?: { accounts?: { id?: GoogleSignInApi } }
  }
}

const SCRIPT_URL = 'https://accounts.google.com/gsi/client'

/** Returns undefined until the script is loaded. */
const getSignInApi = (): GoogleSignInApi | undefined => window.google?.accounts?.id

/** Google's popup for users who are signed in at Google. They can sign in here with one click. */
export const googleOneTap = {
  load: (): Promise<void> => loadScript(SCRIPT_URL),
  isPresent: (): boolean => getSignInApi() !== undefined,
  initialise(clientId: string, onCredential: (identityToken: string) => void): void {
    getSignInApi()?.initialize({
      client_id: clientId,
      cancel_on_tap_outside: false,
      callback: ({ credential }) => onCredential(credential),
    })
  },
  prompt: (): void => getSignInApi()?.prompt(),
}
