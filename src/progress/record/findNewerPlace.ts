import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import type { ProgressData } from '@/progress/record/ReadingRecord'

const TRIES = 3
const PATIENCE = 5000

const logger = getLogger('ProgressStore')

async function requestPlace(publicationId: string): Promise<ProgressData> {
  const request = await RestClient.createRequestParams('get', 'UserStudy', 'userReadingPosition', {
    publicationId,
  })
  const response = RestClient.sendReq<ProgressData | null>(request)
  const timer = setTimeout(() => {
    const message = `Wait response more then ${PATIENCE} cancel request`
    response.cancel(Object.assign(new Error(message), { type: ErrorTypes.CANCEL_REQUEST }))
  }, PATIENCE)
  try {
    const { data } = await response
    if (isRefusal(data)) throw new Error('The server refuses the reading position')
    return data ?? {}
  } finally {
    clearTimeout(timer)
  }
}

/** The server's record of a book; empty when it cannot be had, or is no longer wanted. */
export async function findNewerPlace(
  publicationId: string,
  isStillWanted: () => boolean,
): Promise<ProgressData> {
  for (let tries = 0; tries < TRIES && isStillWanted(); tries += 1) {
    try {
      return await requestPlace(publicationId)
    } catch (error) {
      logger.warn(`Get error on load remote reading position ${error}`)
    }
  }
  return {}
}
