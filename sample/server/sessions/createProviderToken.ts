import { randomBytes } from 'node:crypto'
import type { SampleState } from '../state/SampleState'

/** What an outside provider sends along with its user. */
export function createProviderToken({ providerTokens }: SampleState, provider: string): string {
  const token = randomBytes(24).toString('hex')
  providerTokens.push({ token, provider })
  return token
}
