import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import type { offerSignIn } from '@/start/signIn/offerSignIn'

const logger = getLogger('AppService')

/** Behind the first screen, which needs none of it. */
export async function offerSignInLater(...start: Parameters<typeof offerSignIn>): Promise<void> {
  await firstScreen.promise
  try {
    const { offerSignIn } = await import('@/start/signIn/offerSignIn')
    offerSignIn(...start)
  } catch (error) {
    logger.warn('No outside sign-in is offered:', error)
  }
}
