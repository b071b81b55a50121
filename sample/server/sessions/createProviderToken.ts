import { randomBytes } from 'node:crypto'
import type { SampleState } from '../state/SampleState'

/** Creates the token with which a sign-in provider sends the user back to the application. */
export function createProviderToken({ providerTokens }: SampleState, provider: string): string {
  const token = randomBytes(24).toString('hex')
  providerTokens.push({ token, provider })
  return token
}
