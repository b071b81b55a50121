import { loadScript } from '@/platform/loadScript'

interface GoogleIdentity {
  initialize(options: {
    client_id: string
    cancel_on_tap_outside: boolean
    callback: (response: { credential: string }) => void
  }): void
  prompt(): void
}

declare global {
  interface Window {
    google?: { accounts?: { id?: GoogleIdentity } }
  }
}

const SCRIPT_URL = 'https://accounts.google.com/gsi/client'

const getIdentity = (): GoogleIdentity | undefined => window.google?.accounts?.id

/** Google's popup for users who are signed in at Google. They can sign in here with one click. */
export const googleOneTap = {
  load: (): Promise<void> => loadScript(SCRIPT_URL),
  isPresent: (): boolean => getIdentity() !== undefined,
  initialise(clientId: string, onCredential: (identityToken: string) => void): void {
    getIdentity()?.initialize({
      client_id: clientId,
      cancel_on_tap_outside: false,
      callback: ({ credential }) => onCredential(credential),
    })
  },
  prompt: (): void => getIdentity()?.prompt(),
}
