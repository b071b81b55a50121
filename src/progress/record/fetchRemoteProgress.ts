import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { getLogger } from '@/core/logging/Logger'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'
import type { ProgressData } from '@/progress/record/ReadingRecord'

const MAX_ATTEMPTS = 3
/** In ms. */
const TIMEOUT = 5000

const logger = getLogger('ProgressStore')

async function fetchProgressOnce(publicationId: string): Promise<ProgressData> {
  const request = await RestClient.createRequestParams('get', 'UserStudy', 'userReadingPosition', {
    publicationId,
  })
  const response = RestClient.sendReq<ProgressData | null>(request)
  const timer = setTimeout(() => {
    const message = `Wait response more then ${TIMEOUT} cancel request`
    response.cancel(Object.assign(new Error(message), { type: ErrorTypes.CANCEL_REQUEST }))
  }, TIMEOUT)
  try {
    const { data } = await response
    if (isRefusal(data)) throw new Error('The server has refused to return the reading position')
    return data ?? {}
  } finally {
    clearTimeout(timer)
  }
}

/**
 * Fetches the progress in a book from the server, which may have a newer position from another device. Returns an empty
 * object if all attempts fail. `isStillWanted` is checked before each attempt.
 */
export async function fetchRemoteProgress(
  publicationId: string,
  isStillWanted: () => boolean,
): Promise<ProgressData> {
  for (let attempt = 0; attempt < MAX_ATTEMPTS && isStillWanted(); attempt += 1) {
    try {
      return await fetchProgressOnce(publicationId)
    } catch (error) {
      logger.warn(`Get error on load remote reading position ${error}`)
    }
  }
  return {}
}
