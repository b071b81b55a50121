import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import type { offerSignIn } from '@/start/signIn/offerSignIn'

const logger = getLogger('AppService')

/** Loads and calls `offerSignIn` after the first screen. */
export async function offerSignInLater(...parameters: Parameters<typeof offerSignIn>): Promise<void> {
  await firstScreen.promise
  try {
    const { offerSignIn } = await import('@/start/signIn/offerSignIn')
    offerSignIn(...parameters)
  } catch (error) {
    logger.warn('The ways to sign in with a provider could not be loaded:', error)
  }
}
