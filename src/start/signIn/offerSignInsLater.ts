import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import type { offerSignIns } from '@/start/signIn/offerSignIns'

const logger = getLogger('AppService')

/** Behind the first screen, which needs none of it. */
export async function offerSignInsLater(...start: Parameters<typeof offerSignIns>): Promise<void> {
  await firstScreen.promise
  try {
    const { offerSignIns } = await import('@/start/signIn/offerSignIns')
    offerSignIns(...start)
  } catch (error) {
    logger.warn('No outside sign-in is offered:', error)
  }
}
